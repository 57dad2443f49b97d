import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { PER_PAGE_OPTIONS } from "@quarnix/shared/image-pages/pageGeometry"
import * as Schema from "effect/Schema"

// What is kept of a batch of images beside its photographs. Both stand in one draft, so that neither outlives the other.
// Drafts are read years later: members are added, never changed.

export const ImageSettings = Schema.Struct({
  perPage: Schema.Literals(PER_PAGE_OPTIONS),
  pageNumbers: Schema.Boolean,
  header: Schema.String,
  /** Only with one image on a page. */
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
  /** The ids of those that go into it. */
  images: Schema.Array(Schema.String),
  /** What the case had before. Absent where the computer did not say. */
  before: Schema.optionalKey(
    Schema.Struct({
      /** By the computer's clock. */
      at: Schema.String,
      /** The names of the PDFs that could be taken for it. */
      alike: Schema.Array(Schema.String)
    })
  )
})
export type AskedPdf = typeof AskedPdf.Type

export const KeptBatch = Schema.Struct({
  settings: ImageSettings,
  /** In their order. A photograph has the id of its attachment; one that is not named here comes last. */
  images: Schema.Array(Schema.Struct({ id: Schema.String, ofCase: Schema.optionalKey(CaseImage) })),
  asked: Schema.optionalKey(AskedPdf),
  /** The app has proposed their case, and the lawyer has not chosen any. */
  isCaseProposed: Schema.optionalKey(Schema.Boolean)
})
export type KeptBatch = typeof KeptBatch.Type
