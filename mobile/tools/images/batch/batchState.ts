import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ImageSettings } from "../../../outbox/drafts/keptBatch"
import { DEFAULT_SETTINGS, type ImageMaterial } from "../imageMaterials"

export interface ExportedPdf {
  readonly filename: string
  readonly pageCount: number
  readonly bytes: number
  readonly warnings: ReadonlyArray<string>
  /** Where the PDF lies in the case. */
  readonly path: string
}

export interface ImageExportResult extends ExportedPdf {
  readonly environmentId: EnvironmentId
  readonly projectId: string
  /** The ids of the images that are in the PDF. */
  readonly images: ReadonlyArray<string>
}

export interface ImageProcessingState {
  /** Names the batch, and the draft that keeps it until there is a PDF. Never changes. */
  readonly draftKey: string
  /** The computer that does all the work of the batch. It is chosen with the first image. */
  readonly environmentId: EnvironmentId | null
  readonly materials: ReadonlyArray<ImageMaterial>
  readonly settings: ImageSettings
  /** The case that the images are for. */
  readonly projectId: string | null
  /** The computer that has this case. If another one does the work, the lawyer has to choose a case there. */
  readonly caseOn: EnvironmentId | null
  /** True if the app has proposed this case, such as that of the last PDF, and the lawyer has not chosen any. */
  readonly isCaseProposed: boolean
  readonly exporting: boolean
  readonly result: ImageExportResult | null
}

const EMPTY: Omit<ImageProcessingState, "draftKey"> = {
  environmentId: null,
  materials: [],
  settings: DEFAULT_SETTINGS,
  projectId: null,
  caseOn: null,
  isCaseProposed: false,
  exporting: false,
  result: null
}

const DRAFT = "image-processing"

/** The draft keys of batches, the latest one last. */
export const keysOfBatches = (draftKeys: ReadonlyArray<string>): ReadonlyArray<string> =>
  draftKeys.filter((key) => key.startsWith(DRAFT)).toSorted()

let batches = 0

/** A new batch with the given values. Its key has a counter, as two batches may begin in the same moment. */
export const freshBatch = (begun: Partial<ImageProcessingState> = {}): ImageProcessingState => ({
  ...EMPTY,
  draftKey: `${DRAFT}-${Date.now().toString(36)}-${++batches}`,
  ...begun
})
