import * as Schema from "effect/Schema"
import { NonNegativeInt, OpaqueFailure, TrimmedNonEmptyString, textUpTo } from "../schema.ts"
import { quotedAfter, type WithDefaultMessage } from "./failureMessages.ts"

/** A path that is relative to the workspace, or absolute and inside it. */
const WorkspacePath = textUpTo(512)

export const ProjectReadFileInput = Schema.Struct({ cwd: TrimmedNonEmptyString, relativePath: WorkspacePath })
export type ProjectReadFileInput = typeof ProjectReadFileInput.Type

export const ProjectReadFileResult = Schema.Struct({
  relativePath: TrimmedNonEmptyString,
  contents: Schema.String,
  /** "base64", in any case, means that `contents` holds bytes and is no text to show. */
  encoding: Schema.optionalKey(Schema.String),
  byteLength: NonNegativeInt,
  /** True if `contents` holds only the beginning of the file. */
  truncated: Schema.Boolean
})
export type ProjectReadFileResult = typeof ProjectReadFileResult.Type

export const ProjectWriteFileInput = Schema.Struct({
  cwd: TrimmedNonEmptyString,
  relativePath: WorkspacePath,
  contents: Schema.String
})
export type ProjectWriteFileInput = typeof ProjectWriteFileInput.Type

export const ProjectWriteFileResult = Schema.Struct({ relativePath: TrimmedNonEmptyString })
export type ProjectWriteFileResult = typeof ProjectWriteFileResult.Type

export const ProjectFileFailure = Schema.Literals([
  "workspace_path_outside_root",
  "resolved_path_outside_root",
  "path_not_file",
  "binary_file",
  "operation_failed"
])
export type ProjectFileFailure = typeof ProjectFileFailure.Type

export const ProjectFileOperation = Schema.Literals([
  "realpath-workspace-root",
  "realpath-target",
  "open",
  "stat",
  "read",
  "close",
  "make-directory",
  "write-file"
])
export type ProjectFileOperation = typeof ProjectFileOperation.Type

const fileFields = {
  cwd: Schema.optionalKey(TrimmedNonEmptyString),
  relativePath: Schema.optionalKey(TrimmedNonEmptyString),
  failure: Schema.optionalKey(ProjectFileFailure),
  /** The path of the file after following links. */
  resolvedPath: Schema.optionalKey(TrimmedNonEmptyString),
  resolvedWorkspaceRoot: Schema.optionalKey(TrimmedNonEmptyString),
  operation: Schema.optionalKey(ProjectFileOperation),
  operationPath: Schema.optionalKey(TrimmedNonEmptyString),
  message: TrimmedNonEmptyString,
  cause: Schema.optionalKey(OpaqueFailure)
}

const defaultMessage = (verb: "read" | "write", fields: WithDefaultMessage<typeof fileFields>) =>
  `Failed to ${verb} workspace${quotedAfter("file", fields.relativePath) || " file"}${quotedAfter("in", fields.cwd)}.`

export class ProjectReadFileError extends Schema.TaggedError<ProjectReadFileError>()(
  "ProjectReadFileError",
  fileFields
) {
  constructor(fields: WithDefaultMessage<typeof fileFields>, options?: Schema.MakeOptions) {
    super({ message: defaultMessage("read", fields), ...fields }, options)
  }
}

export class ProjectWriteFileError extends Schema.TaggedError<ProjectWriteFileError>()(
  "ProjectWriteFileError",
  fileFields
) {
  constructor(fields: WithDefaultMessage<typeof fileFields>, options?: Schema.MakeOptions) {
    super({ message: defaultMessage("write", fields), ...fields }, options)
  }
}
