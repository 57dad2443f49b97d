import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { PER_PAGE_OPTIONS } from "@quarnix/shared/image-pages/pageGeometry"
import * as Schema from "effect/Schema"

// What is kept of a batch of images beside its photographs. Both stand in one draft, so that neither outlives the other.
// Drafts are read years later: members are added, never changed.

export const ImageSettings = Schema.Struct({
  perPage: Schema.Literals(PER_PAGE_OPTIONS),
  pageNumbers: Schema.Boolean,
  header: Schema.String,
  /** Whether photographs are turned to landscape. Only used with one image on a page. */
  landscapePhotos: Schema.Boolean
})
export type ImageSettings = typeof ImageSettings.Type

/** An image that lies in a case. The phone knows only where. */
export const CaseImage = Schema.Struct({
  environmentId: EnvironmentId,
  projectId: Schema.String,
  path: Schema.String,
  name: Schema.String
})
export type CaseImage = typeof CaseImage.Type

/** A PDF that a computer was asked for, and has not answered about. */
export const AskedPdf = Schema.Struct({
  environmentId: EnvironmentId,
  projectId: Schema.String,
  filename: Schema.String,
  /** The ids of the images in the PDF. */
  images: Schema.Array(Schema.String),
  /** The state of the case before the request. Absent if the computer did not send it. */
  before: Schema.optionalKey(
    Schema.Struct({
      /** The time by the computer's clock. */
      at: Schema.String,
      /** The names of existing PDFs that could be mistaken for the new one. */
      alike: Schema.Array(Schema.String)
    })
  )
})
export type AskedPdf = typeof AskedPdf.Type

export const KeptBatch = Schema.Struct({
  settings: ImageSettings,
  /** In the order of the pages. A photograph has the id of its attachment. Photographs that are missing here come last. */
  images: Schema.Array(Schema.Struct({ id: Schema.String, ofCase: Schema.optionalKey(CaseImage) })),
  asked: Schema.optionalKey(AskedPdf),
  /** True if the app has proposed the images' case and the lawyer has not chosen one herself. */
  isCaseProposed: Schema.optionalKey(Schema.Boolean)
})
export type KeptBatch = typeof KeptBatch.Type
