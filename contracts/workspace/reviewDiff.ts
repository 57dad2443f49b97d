import * as Schema from "effect/Schema"
import { TrimmedNonEmptyString, UtcDateTime } from "../schema.ts"
import { GitCommandError } from "../sourceControl/gitOperations.ts"
import { VcsError } from "../sourceControl/versionControlProcess.ts"

/** Changes that are not committed yet, or those of a branch over its base. */
export const ReviewDiffPreviewSourceKind = Schema.Literals(["working-tree", "branch-range"])
export type ReviewDiffPreviewSourceKind = typeof ReviewDiffPreviewSourceKind.Type

export const ReviewDiffPreviewInput = Schema.Struct({
  cwd: TrimmedNonEmptyString,
  baseRef: Schema.optionalKey(TrimmedNonEmptyString),
  ignoreWhitespace: Schema.optionalKey(Schema.Boolean)
})
export type ReviewDiffPreviewInput = typeof ReviewDiffPreviewInput.Type

export const ReviewDiffPreviewSource = Schema.Struct({
  id: TrimmedNonEmptyString,
  kind: ReviewDiffPreviewSourceKind,
  title: TrimmedNonEmptyString,
  baseRef: Schema.NullOr(TrimmedNonEmptyString),
  headRef: Schema.NullOr(TrimmedNonEmptyString),
  diff: Schema.String,
  /** Identifies the text of `diff`. */
  diffHash: TrimmedNonEmptyString,
  truncated: Schema.Boolean
})
export type ReviewDiffPreviewSource = typeof ReviewDiffPreviewSource.Type

export const ReviewDiffPreviewResult = Schema.Struct({
  cwd: TrimmedNonEmptyString,
  generatedAt: UtcDateTime,
  sources: Schema.Array(ReviewDiffPreviewSource)
})
export type ReviewDiffPreviewResult = typeof ReviewDiffPreviewResult.Type

export const ReviewDiffFileContentsInput = Schema.Struct({
  cwd: TrimmedNonEmptyString,
  sourceKind: ReviewDiffPreviewSourceKind,
  changeType: Schema.Literals(["change", "rename-pure", "rename-changed", "new", "deleted"]),
  baseRef: Schema.NullOr(TrimmedNonEmptyString),
  headRef: Schema.NullOr(TrimmedNonEmptyString),
  oldPath: TrimmedNonEmptyString,
  newPath: TrimmedNonEmptyString
})
export type ReviewDiffFileContentsInput = typeof ReviewDiffFileContentsInput.Type

export const ReviewDiffFileContentsResult = Schema.Struct({
  oldContents: Schema.String,
  newContents: Schema.String
})
export type ReviewDiffFileContentsResult = typeof ReviewDiffFileContentsResult.Type

export const ReviewDiffPreviewError = Schema.Union([VcsError, GitCommandError])
export type ReviewDiffPreviewError = typeof ReviewDiffPreviewError.Type
