import * as Schema from "effect/Schema"
import { NonNegativeInt, PositiveInt } from "../schema.ts"

/** Bytes in base64url without padding. Not decoded here, so that each reader decides what a bad chunk means. */
export const ChunkData = Schema.String

export const NonEmptyText = Schema.String.check(Schema.isNonEmpty())

/** Which bytes of a file are asked for. */
export const CHUNK_RANGE = { offset: NonNegativeInt, length: PositiveInt }

/**
 * The bytes from the offset, at most as many as asked for. `totalBytes` and `version` stay the same while the file
 * does: a reader that sees either change must start again.
 */
export const VeskoraFileChunk = Schema.Struct({
  data: ChunkData,
  totalBytes: NonNegativeInt,
  version: Schema.String,
  name: NonEmptyText,
  mimeType: NonEmptyText
})
export type VeskoraFileChunk = typeof VeskoraFileChunk.Type
