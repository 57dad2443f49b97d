import * as Schema from "effect/Schema"
import { NonNegativeInt, OpaqueFailure, TrimmedNonEmptyString, textUpTo } from "../schema.ts"
import { quotedAfter, type WithDefaultMessage } from "./failureMessages.ts"

const BrowsePath = textUpTo(512)

export const FilesystemBrowseInput = Schema.Struct({
  /** Absolute, or relative to `cwd`. A folder is browsed by its own path. */
  partialPath: BrowsePath,
  cwd: Schema.optionalKey(BrowsePath)
})
export type FilesystemBrowseInput = typeof FilesystemBrowseInput.Type

export const FilesystemBrowseEntry = Schema.Struct({
  name: TrimmedNonEmptyString,
  fullPath: TrimmedNonEmptyString,
  size: Schema.optionalKey(NonNegativeInt),
  kind: Schema.optionalKey(Schema.Literals(["directory", "file"]))
})
export type FilesystemBrowseEntry = typeof FilesystemBrowseEntry.Type

export const FilesystemBrowseResult = Schema.Struct({
  /** The folder that holds the entries. */
  parentPath: TrimmedNonEmptyString,
  entries: Schema.Array(FilesystemBrowseEntry)
})
export type FilesystemBrowseResult = typeof FilesystemBrowseResult.Type

export const FilesystemBrowseFailure = Schema.Literals([
  "windows_path_unsupported",
  "current_project_required",
  "read_directory_failed"
])
export type FilesystemBrowseFailure = typeof FilesystemBrowseFailure.Type

const browseFields = {
  partialPath: Schema.optionalKey(TrimmedNonEmptyString),
  cwd: Schema.optionalKey(TrimmedNonEmptyString),
  failure: Schema.optionalKey(FilesystemBrowseFailure),
  parentPath: Schema.optionalKey(TrimmedNonEmptyString),
  platform: Schema.optionalKey(TrimmedNonEmptyString),
  message: TrimmedNonEmptyString,
  cause: Schema.optionalKey(OpaqueFailure)
}

export class FilesystemBrowseError extends Schema.TaggedError<FilesystemBrowseError>()(
  "FilesystemBrowseError",
  browseFields
) {
  constructor(fields: WithDefaultMessage<typeof browseFields>, options?: Schema.MakeOptions) {
    const path = quotedAfter("path", fields.partialPath) || " path"
    super(
      { message: `Failed to browse filesystem${path}${quotedAfter("from", fields.cwd)}.`, ...fields },
      options
    )
  }
}
