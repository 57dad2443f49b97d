import { useAtomValue } from "@effect/atom-react/Hooks"
import { quickAttachmentsAtom } from "./quickAttachments"

/** The attachments of the question in this field. */
export const useQuickAttachments = (draftKey: string) => {
  const own = useAtomValue(quickAttachmentsAtom(draftKey))
  return { ...own, attachments: useAtomValue(own.attachmentsAtom) }
}
