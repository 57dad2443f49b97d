import * as Schema from "effect/Schema"
import { ProjectId } from "../identifiers.ts"
import { IsoDateTime, NonNegativeInt, PositiveInt, TrimmedNonEmptyString } from "../schema.ts"
import {
  PullRequestActor,
  PullRequestChecksState,
  PullRequestMergeability,
  PullRequestReviewDecision,
  PullRequestState
} from "../sourceControl/pullRequests.ts"

/** The pull request to which a thread is bound. */
export const ThreadLinkedPullRequest = Schema.Struct({
  projectId: ProjectId,
  repository: TrimmedNonEmptyString,
  number: PositiveInt,
  url: TrimmedNonEmptyString
})
export type ThreadLinkedPullRequest = typeof ThreadLinkedPullRequest.Type

/** Names one pull request among all code hosts. */
export const ThreadPullRequestKey = Schema.Struct({
  host: TrimmedNonEmptyString,
  repository: TrimmedNonEmptyString,
  number: PositiveInt
})
export type ThreadPullRequestKey = typeof ThreadPullRequestKey.Type

export const ThreadPullRequestLinkSource = Schema.Literals([
  "manual",
  "created",
  "agent",
  "stack",
  "stack-dismissed"
])
export type ThreadPullRequestLinkSource = typeof ThreadPullRequestLinkSource.Type

/** A linked pull request as the computer last read it, at `syncedAt`. */
export const ThreadPullRequestSnapshot = Schema.Struct({
  state: PullRequestState,
  title: TrimmedNonEmptyString,
  headBranch: TrimmedNonEmptyString,
  baseBranch: TrimmedNonEmptyString,
  isDraft: Schema.Boolean,
  updatedAt: Schema.NullOr(IsoDateTime),
  syncedAt: IsoDateTime,
  closedAt: Schema.optionalKey(Schema.NullOr(Schema.String)),
  mergedAt: Schema.optionalKey(Schema.NullOr(Schema.String)),
  author: Schema.optionalKey(Schema.NullOr(PullRequestActor)),
  additions: Schema.optionalKey(NonNegativeInt),
  deletions: Schema.optionalKey(NonNegativeInt),
  changedFiles: Schema.optionalKey(NonNegativeInt),
  reviewDecision: Schema.optionalKey(Schema.NullOr(PullRequestReviewDecision)),
  checksState: Schema.optionalKey(Schema.NullOr(PullRequestChecksState)),
  mergeability: Schema.optionalKey(PullRequestMergeability)
})
export type ThreadPullRequestSnapshot = typeof ThreadPullRequestSnapshot.Type

export const ThreadPullRequestStackLayer = Schema.Struct({
  number: PositiveInt,
  headBranch: TrimmedNonEmptyString,
  state: PullRequestState
})
export type ThreadPullRequestStackLayer = typeof ThreadPullRequestStackLayer.Type

/** Pull requests that build on one another. */
export const ThreadPullRequestStack = Schema.Struct({
  kind: Schema.Literal("native"),
  id: TrimmedNonEmptyString,
  number: PositiveInt,
  url: TrimmedNonEmptyString,
  base: TrimmedNonEmptyString,
  layers: Schema.Array(ThreadPullRequestStackLayer)
})
export type ThreadPullRequestStack = typeof ThreadPullRequestStack.Type

export const ThreadPullRequestLink = Schema.Struct({
  ...ThreadPullRequestKey.fields,
  url: TrimmedNonEmptyString,
  source: ThreadPullRequestLinkSource,
  linkedAt: IsoDateTime,
  /** Null until the pull request has been read. */
  snapshot: Schema.NullOr(ThreadPullRequestSnapshot),
  stack: Schema.NullOr(ThreadPullRequestStack)
})
export type ThreadPullRequestLink = typeof ThreadPullRequestLink.Type
