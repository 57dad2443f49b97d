import * as Schema from "effect/Schema"
import type { RepositoryIdentity } from "../environment/environmentDescriptor.ts"
import { ProjectId } from "../identifiers.ts"
import { OpaqueFailure, PositiveInt, TrimmedNonEmptyString, textUpTo } from "../schema.ts"
import {
  PullRequestDiffStat,
  PullRequestListCursors,
  PullRequestThreadComment
} from "./pullRequestRecords.ts"
import {
  PullRequestAction,
  PullRequestDiffSide,
  PullRequestInvolvement,
  PullRequestListState,
  PullRequestMergeMethod,
  PullRequestReactionContent,
  PullRequestReviewerKind,
  PullRequestReviewVerdict,
  PullRequestUpdateMethod
} from "./pullRequests.ts"
import { SourceControlProviderKind } from "./sourceControlProviders.ts"

/** Names one change request. */
export const PullRequestRef = Schema.Struct({
  projectId: ProjectId,
  host: Schema.optionalKey(TrimmedNonEmptyString),
  repository: TrimmedNonEmptyString,
  number: PositiveInt
})
export type PullRequestRef = typeof PullRequestRef.Type

const ref = PullRequestRef.fields
const atMost200 = textUpTo(200)
const CommentBody = Schema.String.check(Schema.isBetweenLength(1, 65536))

export const PullRequestListFilters = Schema.Struct({
  draft: Schema.optionalKey(Schema.Literals(["only", "hide"])),
  review: Schema.optionalKey(Schema.Literals(["approved", "changes-requested", "review-required", "none"])),
  checks: Schema.optionalKey(Schema.Literals(["passing", "failing"])),
  labels: Schema.optionalKey(
    Schema.Array(Schema.Array(atMost200).check(Schema.isMaxLength(10))).check(Schema.isMaxLength(10))
  ),
  excludedLabels: Schema.optionalKey(Schema.Array(atMost200).check(Schema.isMaxLength(10))),
  /** "me" stands for the viewer: see `resolvePullRequestAuthorFilter`. */
  author: Schema.optionalKey(atMost200)
})
export type PullRequestListFilters = typeof PullRequestListFilters.Type

export const PullRequestListInput = Schema.Struct({
  state: PullRequestListState,
  involvement: Schema.optionalKey(PullRequestInvolvement),
  filters: Schema.optionalKey(PullRequestListFilters),
  projectId: Schema.optionalKey(ProjectId),
  projectIds: Schema.optionalKey(Schema.Array(ProjectId).check(Schema.isMaxLength(100))),
  host: Schema.optionalKey(TrimmedNonEmptyString),
  limit: Schema.optionalKey(Schema.Int.check(Schema.isBetween({ minimum: 1, maximum: 500 }))),
  /** The `nextCursors` of the page before. */
  cursors: Schema.optionalKey(PullRequestListCursors),
  query: Schema.optionalKey(atMost200)
})
export type PullRequestListInput = typeof PullRequestListInput.Type

export const PullRequestListStatsInput = Schema.Struct({
  refs: Schema.Array(PullRequestRef).check(Schema.isMaxLength(500))
})
export type PullRequestListStatsInput = typeof PullRequestListStatsInput.Type

export const PullRequestListStatsResult = Schema.Struct({ stats: Schema.Array(PullRequestDiffStat) })
export type PullRequestListStatsResult = typeof PullRequestListStatsResult.Type

/** Without a reference, everything is fetched afresh. */
export const PullRequestInvalidateInput = Schema.Struct({ reference: Schema.optionalKey(PullRequestRef) })
export type PullRequestInvalidateInput = typeof PullRequestInvalidateInput.Type

export const PullRequestDiffInput = Schema.Struct({
  ...ref,
  /** The `nextCursor` of the page before. */
  cursor: Schema.optionalKey(TrimmedNonEmptyString),
  /** Narrows the diff to one commit. */
  commit: Schema.optionalKey(TrimmedNonEmptyString)
})
export type PullRequestDiffInput = typeof PullRequestDiffInput.Type

export const PullRequestOmittedFileStat = Schema.Struct({
  path: TrimmedNonEmptyString,
  additions: Schema.Finite,
  deletions: Schema.Finite
})
export type PullRequestOmittedFileStat = typeof PullRequestOmittedFileStat.Type

export const PullRequestDiffResult = Schema.Struct({
  patch: Schema.String,
  truncated: Schema.Boolean,
  nextCursor: Schema.NullOr(TrimmedNonEmptyString),
  /** Files whose changes are not in `patch`. */
  omittedFileStats: Schema.optionalKey(Schema.Array(PullRequestOmittedFileStat))
})
export type PullRequestDiffResult = typeof PullRequestDiffResult.Type

export const PullRequestDiffFileContentsInput = Schema.Struct({
  ...ref,
  commit: Schema.optionalKey(TrimmedNonEmptyString),
  changeType: Schema.Literals(["change", "rename-pure", "rename-changed", "new", "deleted"]),
  oldPath: TrimmedNonEmptyString,
  newPath: TrimmedNonEmptyString
})
export type PullRequestDiffFileContentsInput = typeof PullRequestDiffFileContentsInput.Type

export const PullRequestDiffFileContentsResult = Schema.Struct({
  oldContents: Schema.String,
  newContents: Schema.String
})
export type PullRequestDiffFileContentsResult = typeof PullRequestDiffFileContentsResult.Type

/** The head commit that the caller last saw for one change request of a stack. */
export const PullRequestStackHead = Schema.Struct({ number: PositiveInt, headSha: TrimmedNonEmptyString })
export type PullRequestStackHead = typeof PullRequestStackHead.Type

export const PullRequestActionInput = Schema.Struct({
  /** The stack's number, for an action on a whole stack. */
  stackNumber: Schema.optionalKey(PositiveInt),
  expectedStackHeads: Schema.optionalKey(Schema.Array(PullRequestStackHead)),
  ...ref,
  action: PullRequestAction,
  /** Only for the actions "merge" and "enable-auto-merge". */
  mergeMethod: Schema.optionalKey(PullRequestMergeMethod),
  /** Only for the action "update-branch". */
  updateMethod: Schema.optionalKey(PullRequestUpdateMethod)
})
export type PullRequestActionInput = typeof PullRequestActionInput.Type

export const PullRequestCommentInput = Schema.Struct({ ...ref, body: CommentBody })
export type PullRequestCommentInput = typeof PullRequestCommentInput.Type

export const PullRequestUpdateInput = Schema.Struct({
  ...ref,
  title: Schema.optionalKey(textUpTo(1024)),
  body: Schema.optionalKey(Schema.String.check(Schema.isMaxLength(65536)))
})
export type PullRequestUpdateInput = typeof PullRequestUpdateInput.Type

export const PullRequestCommentUpdateInput = Schema.Struct({
  ...ref,
  commentId: TrimmedNonEmptyString,
  kind: Schema.Literals(["issue-comment", "review-comment"]),
  body: CommentBody
})
export type PullRequestCommentUpdateInput = typeof PullRequestCommentUpdateInput.Type

export const PullRequestThreadCommentsInput = Schema.Struct({
  ...ref,
  threadId: TrimmedNonEmptyString,
  /** For the first page, the thread's `nextCommentsCursor`. After that, the `nextCursor` of the page before. */
  cursor: TrimmedNonEmptyString
})
export type PullRequestThreadCommentsInput = typeof PullRequestThreadCommentsInput.Type

export const PullRequestThreadCommentsResult = Schema.Struct({
  comments: Schema.Array(PullRequestThreadComment),
  nextCursor: Schema.NullOr(TrimmedNonEmptyString)
})
export type PullRequestThreadCommentsResult = typeof PullRequestThreadCommentsResult.Type

export const PullRequestThreadReplyInput = Schema.Struct({
  ...ref,
  threadId: TrimmedNonEmptyString,
  body: CommentBody
})
export type PullRequestThreadReplyInput = typeof PullRequestThreadReplyInput.Type

export const PullRequestThreadResolutionInput = Schema.Struct({
  ...ref,
  threadId: TrimmedNonEmptyString,
  resolved: Schema.Boolean
})
export type PullRequestThreadResolutionInput = typeof PullRequestThreadResolutionInput.Type

export const PullRequestReactionInput = Schema.Struct({
  ...ref,
  /** The comment that gets the reaction. Absent if the change request itself gets it. */
  subjectId: Schema.optionalKey(TrimmedNonEmptyString),
  content: PullRequestReactionContent,
  reacted: Schema.Boolean
})
export type PullRequestReactionInput = typeof PullRequestReactionInput.Type

export const PullRequestReviewerRequestInput = Schema.Struct({
  ...ref,
  reviewers: Schema.Array(Schema.Struct({ id: TrimmedNonEmptyString, kind: PullRequestReviewerKind })).check(
    Schema.isBetweenLength(1, 25)
  ),
  /** False withdraws the request. */
  requested: Schema.Boolean
})
export type PullRequestReviewerRequestInput = typeof PullRequestReviewerRequestInput.Type

export const PullRequestLabelChangeInput = Schema.Struct({
  ...ref,
  labels: Schema.Array(TrimmedNonEmptyString).check(Schema.isBetweenLength(1, 25)),
  applied: Schema.Boolean
})
export type PullRequestLabelChangeInput = typeof PullRequestLabelChangeInput.Type

/** Where a review comment sits in the diff: an unchanged line has a number on both sides. */
export const PullRequestReviewPosition = Schema.Union([
  Schema.Struct({ kind: Schema.Literal("added"), newLine: PositiveInt }),
  Schema.Struct({ kind: Schema.Literal("deleted"), oldLine: PositiveInt }),
  Schema.Struct({
    kind: Schema.Literal("context"),
    oldLine: PositiveInt,
    newLine: PositiveInt,
    side: PullRequestDiffSide
  })
])
export type PullRequestReviewPosition = typeof PullRequestReviewPosition.Type

export const PullRequestReviewCommentDraft = Schema.Struct({
  path: TrimmedNonEmptyString,
  /** The earlier path of a file that was moved or renamed. */
  oldPath: Schema.optionalKey(TrimmedNonEmptyString),
  position: PullRequestReviewPosition,
  body: CommentBody
})
export type PullRequestReviewCommentDraft = typeof PullRequestReviewCommentDraft.Type

export const PullRequestSubmitReviewInput = Schema.Struct({
  ...ref,
  verdict: PullRequestReviewVerdict,
  body: Schema.String.check(Schema.isMaxLength(65536)),
  comments: Schema.Array(PullRequestReviewCommentDraft)
})
export type PullRequestSubmitReviewInput = typeof PullRequestSubmitReviewInput.Type

export const PullRequestUnavailableReason = Schema.Literals([
  "cli-missing",
  "cli-unauthenticated",
  "provider-unsupported"
])
export type PullRequestUnavailableReason = typeof PullRequestUnavailableReason.Type

interface ProviderHints {
  readonly missing: string
  readonly unauthenticated: string
}

const PROVIDER_HINTS: Record<SourceControlProviderKind, ProviderHints | null> = {
  github: {
    missing:
      "GitHub CLI (`gh`) is required to browse change requests on this host. Install it from https://cli.github.com and reload.",
    unauthenticated: "GitHub CLI is not authenticated. Run `gh auth login` and retry."
  },
  gitlab: {
    missing:
      "GitLab CLI (`glab`) is required to browse change requests on this host. Install it from https://gitlab.com/gitlab-org/cli and reload.",
    unauthenticated: "GitLab CLI is not authenticated. Run `glab auth login` and retry."
  },
  "azure-devops": {
    missing:
      "Azure CLI (`az`) with the Azure DevOps extension is required. Install `az`, then run `az extension add --name azure-devops`.",
    unauthenticated: "Azure CLI is not signed in. Run `az login` and retry."
  },
  bitbucket: {
    missing:
      "Bitbucket needs API credentials on the server. Set ORVELCODE_BITBUCKET_EMAIL and ORVELCODE_BITBUCKET_API_TOKEN, or ORVELCODE_BITBUCKET_ACCESS_TOKEN.",
    unauthenticated:
      "Bitbucket rejected the configured credentials. Check ORVELCODE_BITBUCKET_EMAIL and ORVELCODE_BITBUCKET_API_TOKEN."
  },
  unknown: null
}

/** What the user has to set up for a host, or null where there is nothing to say. */
export const pullRequestProviderRequirement = (
  kind: SourceControlProviderKind,
  reason: PullRequestUnavailableReason
): string | null => {
  const hints = PROVIDER_HINTS[kind]
  switch (reason) {
    case "cli-missing":
      return hints?.missing ?? null
    case "cli-unauthenticated":
      return hints?.unauthenticated ?? null
    case "provider-unsupported":
      return null
  }
}

const UNAVAILABLE_TEXT: Record<PullRequestUnavailableReason, string> = {
  "cli-missing": "The tool this host is read through is not installed or set up.",
  "cli-unauthenticated": "This host has no working credentials.",
  "provider-unsupported": "Change requests cannot be browsed for this project's host yet."
}

/** The computer cannot use the host of a change request. */
export class PullRequestUnavailableError extends Schema.TaggedError<PullRequestUnavailableError>()(
  "PullRequestUnavailableError",
  {
    reason: PullRequestUnavailableReason,
    provider: Schema.optionalKey(SourceControlProviderKind),
    cause: Schema.optionalKey(OpaqueFailure)
  },
  { httpApiStatus: 503 }
) {
  override get message() {
    return (
      pullRequestProviderRequirement(this.provider ?? "unknown", this.reason) ?? UNAVAILABLE_TEXT[this.reason]
    )
  }
}

/** The host or its tool failed an operation. */
export class PullRequestOperationError extends Schema.TaggedError<PullRequestOperationError>()(
  "PullRequestOperationError",
  {
    operation: Schema.String,
    detail: TrimmedNonEmptyString,
    cause: Schema.optionalKey(OpaqueFailure)
  },
  { httpApiStatus: 502 }
) {
  override get message() {
    return `Pull request operation ${this.operation} failed: ${this.detail}`
  }
}

/** The code host on which a repository lives. */
export const pullRequestHostOf = (
  identity: Pick<RepositoryIdentity, "canonicalKey"> | null | undefined,
  fallback?: string | undefined
): string | undefined => {
  const host = identity?.canonicalKey.split("/", 1)[0]?.trim()
  return host ? host.toLowerCase() : fallback
}

/** An author filter of "me" or "@me", in any case, means the viewer. */
export const resolvePullRequestAuthorFilter = (author: string, viewer?: string | undefined): string => {
  const name = author.trim()
  return /^@?me$/i.test(name) && viewer !== undefined && viewer.trim() !== "" ? viewer : name
}
