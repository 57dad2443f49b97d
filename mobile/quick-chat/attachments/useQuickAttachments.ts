import { useAtomValue } from "@effect/atom-react/Hooks"
import { useEffect, useState } from "react"
import type { QuickAttachment } from "./quickAttachment"
import { makeQuickAttachments } from "./quickAttachments"

/** The attachments of one composer, for as long as it is shown. Later changes of `initial` have no effect. */
export const useQuickAttachments = (initial: ReadonlyArray<QuickAttachment> = []) => {
  const [own] = useState(() => makeQuickAttachments(initial))
  useEffect(() => own.end, [own])
  return { ...own, attachments: useAtomValue(own.attachmentsAtom) }
}
