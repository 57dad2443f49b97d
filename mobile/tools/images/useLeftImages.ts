import { useAtomValue } from "@effect/atom-react/Hooks"
import { useIsUnderWay } from "../../connection/underWay"
import type { ComposerDraft, ComposerDraftProject } from "../../outbox/drafts/composerDraft"
import { composerDraftsAtom } from "../../outbox/drafts/composerDrafts"
import type { AskedPdf, ImageSettings } from "../../outbox/drafts/keptBatch"
import { useCaseName } from "../computers/useCasesOf"
import { pickingFor } from "./addImages"
import type { ImageBatch } from "./batch/imageBatch"
import { imagesOf, keysWithImages, type KeptImage } from "./keptImages"
import { useBatchState } from "./openBatches"

export interface ImagesOfDraft {
  readonly draftKey: string
  readonly images: ReadonlyArray<KeptImage>
  /** Absent where an earlier version of the app has kept the images. */
  readonly settings: ImageSettings | undefined
  readonly asked: AskedPdf | undefined
  /** The case that the images are for. */
  readonly project: ComposerDraftProject | undefined
  readonly isCaseProposed: boolean
}

const leftImagesOf = (draftKey: string, draft: ComposerDraft): ImagesOfDraft => ({
  draftKey,
  images: imagesOf(draft),
  settings: draft.imageBatch?.settings,
  asked: draft.imageBatch?.asked,
  project: draft.project,
  isCaseProposed: draft.imageBatch?.isCaseProposed === true
})

export interface LeftImages extends ImagesOfDraft {
  readonly caseTitle: string | null
}

/**
 * The latest images that are in no PDF yet, until the lawyer begins with others. Those for the case that she has come from go
 * first. Those on the screen count too if the computer was asked for their PDF and did not answer.
 */
export const useLeftImages = (batch: ImageBatch): LeftImages | null => {
  const { caseOn, draftKey: current, exporting, materials, projectId } = useBatchState(batch)
  const isPicking = useIsUnderWay(pickingFor(current))
  const draftKey = useAtomValue(composerDraftsAtom, (drafts) => {
    if (!exporting && drafts[current]?.imageBatch?.asked !== undefined) return current
    const isOfThisCase = (key: string) =>
      drafts[key]!.project?.projectId === projectId && drafts[key]!.project?.environmentId === caseOn
    const left = keysWithImages(drafts).filter((key) => key !== current)
    return left.findLast(isOfThisCase) ?? left.at(-1) ?? ""
  })
  const draft = useAtomValue(composerDraftsAtom, (drafts) => drafts[draftKey])
  const project = draft?.project
  const caseTitle = useCaseName(project?.environmentId ?? null, project?.projectId ?? null)
  if (draft === undefined || isPicking || (draftKey !== current && materials.length > 0)) return null
  return { ...leftImagesOf(draftKey, draft), caseTitle }
}
