import { useAtomValue } from "@effect/atom-react/Hooks"
import { useIsUnderWay } from "../../connection/underWay"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import type { ComposerDraftProject } from "../../outbox/drafts/composerDraft"
import { composerDraftsAtom } from "../../outbox/drafts/composerDrafts"
import { useCasesOf } from "../computers/useCasesOf"
import { useKeptPages } from "../pages/keptPages"
import { PICKING } from "./addImages"
import { leftBatches } from "./imageBatch"
import { useImageBatch } from "./imageProcessing"

export interface LeftImages {
  readonly draftKey: string
  readonly pages: ReadonlyArray<DraftComposerAttachment>
  /** The case that they are for. */
  readonly project: ComposerDraftProject | undefined
  readonly caseTitle: string | null
}

/** The latest images of which there is no PDF yet, until she begins with others. */
export const useLeftImages = (): LeftImages | null => {
  const { draftKey: current, materials } = useImageBatch()
  const isPicking = useIsUnderWay(PICKING)
  const draftKey = useAtomValue(
    composerDraftsAtom,
    (drafts) =>
      leftBatches(
        Object.keys(drafts).filter((key) => drafts[key]!.attachments.length > 0),
        current
      ).at(-1) ?? ""
  )
  const pages = useKeptPages(draftKey)
  const project = useAtomValue(composerDraftsAtom, (drafts) => drafts[draftKey]?.project)
  const cases = useCasesOf(project?.environmentId ?? null)
  if (draftKey === "" || materials.length > 0 || isPicking) return null
  const caseTitle = cases.find(({ projectId }) => projectId === project?.projectId)?.title ?? null
  return { draftKey, pages, project, caseTitle }
}
