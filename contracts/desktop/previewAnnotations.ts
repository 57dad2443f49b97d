import * as Schema from "effect/Schema"

/** A place in the source code. */
export const PickedElementStackFrameSchema = Schema.Struct({
  functionName: Schema.NullOr(Schema.String),
  fileName: Schema.NullOr(Schema.String),
  lineNumber: Schema.NullOr(Schema.Finite),
  columnNumber: Schema.NullOr(Schema.Finite)
})
export type PickedElementStackFrame = typeof PickedElementStackFrameSchema.Type

/** An element of a page that the user pointed at. */
export const PickedElementPayloadSchema = Schema.Struct({
  pageUrl: Schema.String,
  pageTitle: Schema.NullOr(Schema.String),
  tagName: Schema.String,
  selector: Schema.NullOr(Schema.String),
  htmlPreview: Schema.String,
  componentName: Schema.NullOr(Schema.String),
  source: Schema.NullOr(PickedElementStackFrameSchema),
  stack: Schema.Array(PickedElementStackFrameSchema),
  styles: Schema.String,
  pickedAt: Schema.String
})
export type PickedElementPayload = typeof PickedElementPayloadSchema.Type

export const PreviewAnnotationRectSchema = Schema.Struct({
  x: Schema.Finite,
  y: Schema.Finite,
  width: Schema.Finite,
  height: Schema.Finite
})
export type PreviewAnnotationRect = typeof PreviewAnnotationRectSchema.Type

export const PreviewAnnotationPointSchema = Schema.Struct({ x: Schema.Finite, y: Schema.Finite })
export type PreviewAnnotationPoint = typeof PreviewAnnotationPointSchema.Type

export const PreviewAnnotationElementTargetSchema = Schema.Struct({
  id: Schema.String,
  element: PickedElementPayloadSchema,
  rect: PreviewAnnotationRectSchema
})
export type PreviewAnnotationElementTarget = typeof PreviewAnnotationElementTargetSchema.Type

export const PreviewAnnotationRegionTargetSchema = Schema.Struct({
  id: Schema.String,
  rect: PreviewAnnotationRectSchema
})
export type PreviewAnnotationRegionTarget = typeof PreviewAnnotationRegionTargetSchema.Type

export const PreviewAnnotationStrokeTargetSchema = Schema.Struct({
  id: Schema.String,
  color: Schema.String,
  width: Schema.Finite,
  points: Schema.Array(PreviewAnnotationPointSchema),
  bounds: PreviewAnnotationRectSchema
})
export type PreviewAnnotationStrokeTarget = typeof PreviewAnnotationStrokeTargetSchema.Type

export const PreviewAnnotationStyleChangeSchema = Schema.Struct({
  /** The element, region or stroke that was changed. */
  targetId: Schema.String,
  selector: Schema.NullOr(Schema.String),
  property: Schema.String,
  previousValue: Schema.String,
  value: Schema.String
})
export type PreviewAnnotationStyleChange = typeof PreviewAnnotationStyleChangeSchema.Type

export const PreviewAnnotationScreenshotSchema = Schema.Struct({
  dataUrl: Schema.String,
  width: Schema.Finite,
  height: Schema.Finite,
  /** The part of the page that the screenshot shows. */
  cropRect: PreviewAnnotationRectSchema
})
export type PreviewAnnotationScreenshot = typeof PreviewAnnotationScreenshotSchema.Type

/** What the user drew on a page and said about it. */
export const PreviewAnnotationPayloadSchema = Schema.Struct({
  id: Schema.String,
  pageUrl: Schema.String,
  pageTitle: Schema.NullOr(Schema.String),
  comment: Schema.String,
  elements: Schema.Array(PreviewAnnotationElementTargetSchema),
  regions: Schema.Array(PreviewAnnotationRegionTargetSchema),
  strokes: Schema.Array(PreviewAnnotationStrokeTargetSchema),
  styleChanges: Schema.Array(PreviewAnnotationStyleChangeSchema),
  screenshot: Schema.NullOr(PreviewAnnotationScreenshotSchema),
  createdAt: Schema.String
})
export type PreviewAnnotationPayload = typeof PreviewAnnotationPayloadSchema.Type

/** Whether the annotation is put beside the message being written, or sent at once. */
export const PreviewAnnotationSubmissionSchema = Schema.Literals(["attach", "send"])
export type PreviewAnnotationSubmission = typeof PreviewAnnotationSubmissionSchema.Type

export const PreviewAnnotationSubmissionResultSchema = Schema.Struct({
  annotation: PreviewAnnotationPayloadSchema,
  submission: PreviewAnnotationSubmissionSchema,
  screenshotFailed: Schema.optionalKey(Schema.Boolean)
})
export type PreviewAnnotationSubmissionResult = typeof PreviewAnnotationSubmissionResultSchema.Type
