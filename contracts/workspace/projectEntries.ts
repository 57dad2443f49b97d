import * as Schema from "effect/Schema"
import {
  NonNegativeInt,
  OpaqueFailure,
  PositiveInt,
  TrimmedNonEmptyString,
  TrimmedString
} from "../schema.ts"
import { quotedAfter, type WithDefaultMessage } from "./failureMessages.ts"

export const ProjectEntryKind = Schema.Literals(["file", "directory"])
export type ProjectEntryKind = typeof ProjectEntryKind.Type

/** A file or folder. Its path is relative to the workspace. */
export const ProjectEntry = Schema.Struct({ path: TrimmedNonEmptyString, kind: ProjectEntryKind })
export type ProjectEntry = typeof ProjectEntry.Type

export const ProjectSearchEntriesInput = Schema.Struct({
  cwd: TrimmedNonEmptyString,
  query: TrimmedString.check(Schema.isMaxLength(256)),
  limit: PositiveInt.check(Schema.isLessThanOrEqualTo(200)),
  kind: Schema.optionalKey(ProjectEntryKind),
  imageOnly: Schema.optionalKey(Schema.Boolean)
})
export type ProjectSearchEntriesInput = typeof ProjectSearchEntriesInput.Type

export const ProjectSearchEntriesResult = Schema.Struct({
  entries: Schema.Array(ProjectEntry),
  truncated: Schema.Boolean
})
export type ProjectSearchEntriesResult = typeof ProjectSearchEntriesResult.Type

export const ProjectListEntriesInput = Schema.Struct({ cwd: TrimmedNonEmptyString })
export type ProjectListEntriesInput = typeof ProjectListEntriesInput.Type

export const ProjectListEntriesResult = Schema.Struct({
  entries: Schema.Array(ProjectEntry),
  truncated: Schema.Boolean
})
export type ProjectListEntriesResult = typeof ProjectListEntriesResult.Type

export const ProjectSearchContentsInput = Schema.Struct({
  cwd: TrimmedNonEmptyString,
  /** The text to look for. White space at its ends counts, too. */
  query: Schema.String.check(Schema.isBetweenLength(1, 256)),
  limit: PositiveInt.check(Schema.isLessThanOrEqualTo(500)),
  caseSensitive: Schema.Boolean,
  wholeWord: Schema.Boolean,
  useRegex: Schema.Boolean
})
export type ProjectSearchContentsInput = typeof ProjectSearchContentsInput.Type

/** Where a match begins and ends in its line. */
export const ProjectContentMatchRange = Schema.Struct({ start: NonNegativeInt, end: NonNegativeInt })
export type ProjectContentMatchRange = typeof ProjectContentMatchRange.Type

export const ProjectContentMatch = Schema.Struct({
  path: TrimmedNonEmptyString,
  lineNumber: PositiveInt,
  lineContent: Schema.String,
  matchRanges: Schema.Array(ProjectContentMatchRange)
})
export type ProjectContentMatch = typeof ProjectContentMatch.Type

export const ProjectSearchContentsResult = Schema.Struct({
  matches: Schema.Array(ProjectContentMatch),
  truncated: Schema.Boolean,
  /** Why the query was no regular expression, and was looked for as plain text. */
  regexFallbackError: Schema.optionalKey(Schema.String)
})
export type ProjectSearchContentsResult = typeof ProjectSearchContentsResult.Type

export const ProjectEntriesFailure = Schema.Literals([
  "workspace_root_not_found",
  "workspace_root_create_failed",
  "workspace_root_stat_failed",
  "workspace_root_not_directory",
  "search_index_create_failed",
  "search_index_scan_timed_out",
  "search_index_search_failed"
])
export type ProjectEntriesFailure = typeof ProjectEntriesFailure.Type

const failureFields = {
  failure: Schema.optionalKey(ProjectEntriesFailure),
  normalizedCwd: Schema.optionalKey(TrimmedNonEmptyString),
  timeout: Schema.optionalKey(TrimmedNonEmptyString),
  detail: Schema.optionalKey(TrimmedNonEmptyString),
  message: TrimmedNonEmptyString,
  cause: Schema.optionalKey(OpaqueFailure)
}
const searchFields = {
  cwd: Schema.optionalKey(TrimmedNonEmptyString),
  /** What was looked for may be case text, so only its length travels. */
  queryLength: Schema.optionalKey(NonNegativeInt),
  limit: Schema.optionalKey(PositiveInt),
  ...failureFields
}
const listFields = { cwd: Schema.optionalKey(TrimmedNonEmptyString), ...failureFields }

export class ProjectSearchEntriesError extends Schema.TaggedError<ProjectSearchEntriesError>()(
  "ProjectSearchEntriesError",
  searchFields
) {
  constructor(fields: WithDefaultMessage<typeof searchFields>, options?: Schema.MakeOptions) {
    const message = `Failed to search workspace entries${quotedAfter("in", fields.cwd)}.`
    super({ message, ...fields }, options)
  }
}

export class ProjectSearchContentsError extends Schema.TaggedError<ProjectSearchContentsError>()(
  "ProjectSearchContentsError",
  searchFields
) {
  constructor(fields: WithDefaultMessage<typeof searchFields>, options?: Schema.MakeOptions) {
    const message = `Failed to search workspace contents${quotedAfter("in", fields.cwd)}.`
    super({ message, ...fields }, options)
  }
}

export class ProjectListEntriesError extends Schema.TaggedError<ProjectListEntriesError>()(
  "ProjectListEntriesError",
  listFields
) {
  constructor(fields: WithDefaultMessage<typeof listFields>, options?: Schema.MakeOptions) {
    const message = `Failed to list workspace entries${quotedAfter("in", fields.cwd)}.`
    super({ message, ...fields }, options)
  }
}
