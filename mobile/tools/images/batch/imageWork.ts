import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type {
  VeskoraImageExportItem,
  VeskoraImageExportLayout,
  VeskoraImagePrepareSource,
  VeskoraPreparedImage
} from "@quarnix/contracts/product/imageMethods"
import type { DraftComposerAttachment } from "../../../outbox/attachments/draftAttachment"
import type { ExportedPdf, ImageProcessingState } from "./batchState"

export interface ImageExport {
  readonly projectId: string
  readonly filename: string
  readonly items: ReadonlyArray<VeskoraImageExportItem>
  readonly layout: VeskoraImageExportLayout
}

/** What computers do for a batch. */
export interface ComputerWork {
  /** Uploads an image. Answers with the id under which the computer holds it. */
  readonly upload: (
    environmentId: EnvironmentId,
    attachment: DraftComposerAttachment,
    signal: AbortSignal,
    onProgress: (fraction: number) => void
  ) => Promise<string>
  /** Deletes an upload from which nothing was prepared. */
  readonly forgetUpload: (environmentId: EnvironmentId, uploadedId: string) => void
  readonly prepare: (
    environmentId: EnvironmentId,
    sources: ReadonlyArray<VeskoraImagePrepareSource>,
    signal: AbortSignal
  ) => Promise<ReadonlyArray<VeskoraPreparedImage>>
  readonly forgetPrepared: (environmentId: EnvironmentId, sourceIds: ReadonlyArray<string>) => void
  /** Whether the computer itself has refused the work, and so not done it. */
  readonly isRefused: (error: unknown) => boolean
  readonly errorText: (error: unknown, fallback: string) => string
}

/** What the phone itself does for a batch. */
export interface ImageWork extends ComputerWork {
  /** Deletes the phone's copies, except of those that are kept for another time. */
  readonly forgetCopies: (attachments: ReadonlyArray<DraftComposerAttachment>) => void
  /** Releases what was prepared for a batch that has ended. `others` are the keys of the batches that stay open. */
  readonly forgetBatch: (
    draftKey: string,
    environmentId: EnvironmentId,
    sourceIds: ReadonlyArray<string>,
    others: ReadonlyArray<string>
  ) => void
  /** Stores the batch, so that it survives a sudden end of the app. */
  readonly keep: (batch: ImageProcessingState) => void
  /** Says that these images need not be kept for another time. */
  readonly release: (draftKey: string, images: ReadonlyArray<string>) => void
  /** Has the computer make the PDF. Once it answers, these images need not be kept for another time. */
  readonly exportPdf: (
    draftKey: string,
    environmentId: EnvironmentId,
    wanted: ImageExport,
    images: ReadonlyArray<string>
  ) => Promise<ExportedPdf>
}
