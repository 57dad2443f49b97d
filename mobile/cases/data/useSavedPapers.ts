import { useAtomRefresh, useAtomValue } from "@effect/atom-react/Hooks"
import type { VeskoraCaseMaterials } from "@quarnix/contracts/product/caseMethods"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { useEffect } from "react"
import { savedPapersAtom } from "./savedPapersAtom"
import type { Case } from "./useCase"

/** The ids of papers that the phone has kept. Null while they are being looked up. */
export type SavedPapers = ReadonlySet<string> | "unreadable" | null

/** The ids of the papers that can be read without their computer. */
export const useSavedPapers = (
  { project, ref }: Pick<Case, "project" | "ref">,
  materials: VeskoraCaseMaterials | null,
  isSeen: boolean
): SavedPapers => {
  const papers = [...(materials?.documents ?? []), ...(materials?.materials ?? [])].flatMap(({ id, path }) =>
    path === null ? [] : [{ id, path }]
  )
  const paths = papers.map(({ path }) => path)
  const cell = savedPapersAtom(ref.environmentId, project?.workspaceRoot ?? "", paths)
  const known = useAtomValue(cell)
  const lookAgain = useAtomRefresh(cell)
  // A paper may have been read in the meantime, and is on the phone now.
  useEffect(() => {
    if (isSeen) lookAgain()
  }, [isSeen, lookAgain])
  const saved = Option.getOrNull(AsyncResult.value(known))
  if (saved === null) return AsyncResult.isFailure(known) ? "unreadable" : null
  return new Set(papers.flatMap(({ id, path }) => (saved.has(path) ? [id] : [])))
}
