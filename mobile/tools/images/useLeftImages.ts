import { useAtomValue } from "@effect/atom-react/Hooks"
import { useIsUnderWay } from "../../connection/underWay"
import type { ComposerDraftProject } from "../../outbox/drafts/composerDraft"
import { composerDraftsAtom } from "../../outbox/drafts/composerDrafts"
import { useCaseName } from "../computers/useCasesOf"
import { PICKING } from "./addImages"
import { leftBatches } from "./batch/batchState"
import { useImageProcessing } from "./imageProcessing"
import type { AskedPdf, ImageSettings } from "./keptBatch"
import { imagesOf, type KeptImage } from "./keptImages"

export interface LeftImages {
  readonly draftKey: string
  readonly images: ReadonlyArray<KeptImage>
  /** Absent where an earlier version has kept them. */
  readonly settings: ImageSettings | undefined
  readonly asked: AskedPdf | undefined
  /** The case that they are for. */
  readonly project: ComposerDraftProject | undefined
  readonly isCaseProposed: boolean
  readonly caseTitle: string | null
}

/**
 * The latest images that are in no PDF yet, until the lawyer begins with others. Those on the screen count too if the computer
 * was asked for their PDF and did not answer.
 */
export const useLeftImages = (): LeftImages | null => {
  const { draftKey: current, exporting, materials } = useImageProcessing()
  const isPicking = useIsUnderWay(PICKING)
  const draftKey = useAtomValue(composerDraftsAtom, (drafts) => {
    if (!exporting && drafts[current]?.imageBatch?.asked !== undefined) return current
    const keys = Object.keys(drafts).filter((key) => imagesOf(drafts[key]!).length > 0)
    return leftBatches(keys, current).at(-1) ?? ""
  })
  const draft = useAtomValue(composerDraftsAtom, (drafts) => drafts[draftKey])
  const project = draft?.project
  const caseTitle = useCaseName(project?.environmentId ?? null, project?.projectId ?? null)
  if (draft === undefined || isPicking || (draftKey !== current && materials.length > 0)) return null
  return {
    draftKey,
    images: imagesOf(draft),
    settings: draft.imageBatch?.settings,
    asked: draft.imageBatch?.asked,
    project,
    isCaseProposed: draft.imageBatch?.isCaseProposed === true,
    caseTitle
  }
}
