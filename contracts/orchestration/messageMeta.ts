import * as Schema from "effect/Schema"
import { ForwardCompatibleArray, ForwardCompatibleOptional, IsoDateTime } from "../schema.ts"

// What the product adds to a message. A part that cannot be read is left out, and the message stays.

/** What a citation points at. */
export const VeskoraSourceKind = Schema.Literals(["attachment", "source_file", "artifact"])
export type VeskoraSourceKind = typeof VeskoraSourceKind.Type

export const VeskoraMessageCitation = Schema.Struct({
  /** The marker as it stands in the text of the message, white space included. */
  marker: Schema.String,
  kind: ForwardCompatibleOptional(VeskoraSourceKind),
  sourceId: Schema.String,
  label: Schema.String,
  excerpt: ForwardCompatibleOptional(Schema.String),
  path: ForwardCompatibleOptional(Schema.String)
})
export type VeskoraMessageCitation = typeof VeskoraMessageCitation.Type

/** What one run of the assistant used. */
export const VeskoraRunReceipt = Schema.Struct({
  model: Schema.String,
  provider: ForwardCompatibleOptional(Schema.String),
  inputTokens: Schema.Finite,
  outputTokens: Schema.Finite,
  cacheReadTokens: ForwardCompatibleOptional(Schema.Finite),
  reasoningTokens: ForwardCompatibleOptional(Schema.Finite),
  /** The cost as a text that is ready for display. */
  costLabel: ForwardCompatibleOptional(Schema.String)
})
export type VeskoraRunReceipt = typeof VeskoraRunReceipt.Type

export const VeskoraArtifactKind = Schema.Literals([
  "markdown",
  "text",
  "document",
  "spreadsheet",
  "pdf",
  "media"
])
export type VeskoraArtifactKind = typeof VeskoraArtifactKind.Type

/** A file that the assistant produced. */
export const VeskoraMessageArtifact = Schema.Struct({
  id: Schema.String,
  projectId: ForwardCompatibleOptional(Schema.String),
  title: Schema.String,
  kind: ForwardCompatibleOptional(VeskoraArtifactKind),
  version: ForwardCompatibleOptional(Schema.Finite),
  path: Schema.String,
  updatedAt: ForwardCompatibleOptional(IsoDateTime)
})
export type VeskoraMessageArtifact = typeof VeskoraMessageArtifact.Type

/** The place of a message among those into which one answer is split. */
export const VeskoraMessageSegment = Schema.Struct({ index: Schema.Finite, final: Schema.Boolean })
export type VeskoraMessageSegment = typeof VeskoraMessageSegment.Type

export const VeskoraMessageMeta = Schema.Struct({
  v: ForwardCompatibleOptional(Schema.Finite),
  /** True if the user sent this message while the agent was still working. */
  steering: ForwardCompatibleOptional(Schema.Boolean),
  pageContextLabel: ForwardCompatibleOptional(Schema.String),
  citations: ForwardCompatibleOptional(ForwardCompatibleArray(VeskoraMessageCitation)),
  runReceipt: ForwardCompatibleOptional(VeskoraRunReceipt),
  artifacts: ForwardCompatibleOptional(ForwardCompatibleArray(VeskoraMessageArtifact)),
  segment: ForwardCompatibleOptional(VeskoraMessageSegment)
})
export type VeskoraMessageMeta = typeof VeskoraMessageMeta.Type
