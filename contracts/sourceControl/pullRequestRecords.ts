import * as Schema from "effect/Schema"
import { ProjectId, ThreadId } from "../identifiers.ts"
import { IsoDateTime, NonNegativeInt, PositiveInt, TrimmedNonEmptyString, textUpTo } from "../schema.ts"
import {
  PullRequestAction,
  PullRequestActor,
  PullRequestBaseComparison,
  PullRequestChecksState,
  PullRequestCheckStatus,
  PullRequestCommentKind,
  PullRequestDiffSide,
  PullRequestMergeability,
  PullRequestMergeMethod,
  PullRequestReactionContent,
  PullRequestReviewDecision,
  PullRequestReviewerKind,
  PullRequestReviewVerdict,
  PullRequestState,
  PullRequestUpdateMethod
} from "./pullRequests.ts"
import { SourceControlProviderKind } from "./sourceControlProviders.ts"

export const PullRequestLabel = Schema.Struct({
  name: TrimmedNonEmptyString,
  /** The colour as the host writes it. */
  color: Schema.NullOr(Schema.String)
})
export type PullRequestLabel = typeof PullRequestLabel.Type

export const PullRequestCheck = Schema.Struct({
  name: TrimmedNonEmptyString,
  status: PullRequestCheckStatus,
  description: Schema.NullOr(Schema.String),
  url: Schema.NullOr(Schema.String)
})
export type PullRequestCheck = typeof PullRequestCheck.Type

/** A kind of reaction that nobody used is left out of a list, so the count is never 0. */
export const PullRequestReaction = Schema.Struct({
  content: PullRequestReactionContent,
  count: PositiveInt,
  actors: Schema.Array(TrimmedNonEmptyString),
  viewerHasReacted: Schema.Boolean
})
export type PullRequestReaction = typeof PullRequestReaction.Type

export const PullRequestComment = Schema.Struct({
  id: TrimmedNonEmptyString,
  kind: PullRequestCommentKind,
  author: Schema.NullOr(PullRequestActor),
  body: Schema.String,
  createdAt: IsoDateTime,
  url: Schema.NullOr(Schema.String),
  path: Schema.NullOr(Schema.String),
  /** The state of the review in the host's own words. */
  reviewState: Schema.NullOr(Schema.String),
  reactions: Schema.optionalKey(Schema.Array(PullRequestReaction))
})
export type PullRequestComment = typeof PullRequestComment.Type

export const PullRequestThreadComment = Schema.Struct({
  id: TrimmedNonEmptyString,
  author: Schema.NullOr(PullRequestActor),
  body: Schema.String,
  createdAt: IsoDateTime,
  url: Schema.NullOr(Schema.String),
  reactions: Schema.optionalKey(Schema.Array(PullRequestReaction))
})
export type PullRequestThreadComment = typeof PullRequestThreadComment.Type

/** A discussion attached to a line of the diff. */
export const PullRequestReviewThread = Schema.Struct({
  id: TrimmedNonEmptyString,
  path: TrimmedNonEmptyString,
  line: Schema.NullOr(PositiveInt),
  side: PullRequestDiffSide,
  isResolved: Schema.Boolean,
  isOutdated: Schema.Boolean,
  /** All comments, or the first page of them. */
  comments: Schema.Array(PullRequestThreadComment),
  commentCount: Schema.optionalKey(NonNegativeInt),
  nextCommentsCursor: Schema.optionalKey(TrimmedNonEmptyString)
})
export type PullRequestReviewThread = typeof PullRequestReviewThread.Type

export const PullRequestReviewerCandidate = Schema.Struct({
  ...PullRequestActor.fields,
  id: TrimmedNonEmptyString,
  kind: PullRequestReviewerKind,
  isRequested: Schema.Boolean
})
export type PullRequestReviewerCandidate = typeof PullRequestReviewerCandidate.Type

export const PullRequestReviewerCandidateList = Schema.Struct({
  candidates: Schema.Array(PullRequestReviewerCandidate),
  truncated: Schema.Boolean
})
export type PullRequestReviewerCandidateList = typeof PullRequestReviewerCandidateList.Type

export const PullRequestLabelCandidate = Schema.Struct({
  ...PullRequestLabel.fields,
  description: Schema.NullOr(Schema.String),
  isApplied: Schema.Boolean
})
export type PullRequestLabelCandidate = typeof PullRequestLabelCandidate.Type

export const PullRequestLabelCandidateList = Schema.Struct({
  candidates: Schema.Array(PullRequestLabelCandidate),
  truncated: Schema.Boolean
})
export type PullRequestLabelCandidateList = typeof PullRequestLabelCandidateList.Type

export const PullRequestCommit = Schema.Struct({
  oid: TrimmedNonEmptyString,
  messageHeadline: Schema.String,
  committedDate: IsoDateTime,
  additions: Schema.optionalKey(NonNegativeInt),
  deletions: Schema.optionalKey(NonNegativeInt),
  authors: Schema.optionalKey(Schema.Array(PullRequestActor))
})
export type PullRequestCommit = typeof PullRequestCommit.Type

export const PullRequestReviewCapabilities = Schema.Struct({
  inlineComment: Schema.Boolean,
  reply: Schema.Boolean,
  resolve: Schema.Boolean,
  verdicts: Schema.Array(PullRequestReviewVerdict)
})
export type PullRequestReviewCapabilities = typeof PullRequestReviewCapabilities.Type

export const PullRequestEditCapabilities = Schema.Struct({
  changeRequest: Schema.Boolean,
  comment: Schema.Boolean
})
export type PullRequestEditCapabilities = typeof PullRequestEditCapabilities.Type

export const PullRequestReviewerCapabilities = Schema.Struct({
  request: Schema.Boolean,
  listCandidates: Schema.Boolean
})
export type PullRequestReviewerCapabilities = typeof PullRequestReviewerCapabilities.Type

/** What the computer can do on the change request's host. What the viewer may do is a separate question. */
export const PullRequestCapabilities = Schema.Struct({
  diff: Schema.Boolean,
  comment: Schema.Boolean,
  actions: Schema.Array(PullRequestAction),
  mergeMethods: Schema.Array(PullRequestMergeMethod),
  updateMethods: Schema.optionalKey(Schema.Array(PullRequestUpdateMethod)),
  search: Schema.Boolean,
  reactions: Schema.optionalKey(Schema.Boolean),
  review: PullRequestReviewCapabilities,
  reviewers: PullRequestReviewerCapabilities,
  edit: Schema.optionalKey(PullRequestEditCapabilities),
  stacks: Schema.optionalKey(Schema.Boolean),
  stackActions: Schema.optionalKey(Schema.Boolean),
  labels: Schema.optionalKey(Schema.Boolean)
})
export type PullRequestCapabilities = typeof PullRequestCapabilities.Type

/** What the viewer may do on this change request. */
export const PullRequestViewerPermissions = Schema.Struct({
  stackRebase: Schema.optionalKey(Schema.Boolean),
  actions: Schema.Array(PullRequestAction),
  comment: Schema.Boolean,
  resolve: Schema.Boolean,
  verdicts: Schema.Array(PullRequestReviewVerdict),
  requestReviewers: Schema.Boolean,
  updateMethods: Schema.optionalKey(Schema.Array(PullRequestUpdateMethod)),
  labels: Schema.optionalKey(Schema.Boolean)
})
export type PullRequestViewerPermissions = typeof PullRequestViewerPermissions.Type

/** The merge methods that the repository allows. */
export const PullRequestMergeCapabilities = Schema.Struct({
  merge: Schema.Boolean,
  squash: Schema.Boolean,
  rebase: Schema.Boolean
})
export type PullRequestMergeCapabilities = typeof PullRequestMergeCapabilities.Type

// A stack is a chain of change requests, each based on the branch of the one before.

export const PullRequestStackMembership = Schema.Struct({
  /** The stack's own number. */
  number: PositiveInt,
  position: PositiveInt,
  size: PositiveInt,
  base: TrimmedNonEmptyString
})
export type PullRequestStackMembership = typeof PullRequestStackMembership.Type

export const PullRequestStack = Schema.Struct({
  id: TrimmedNonEmptyString,
  number: PositiveInt,
  url: TrimmedNonEmptyString,
  base: TrimmedNonEmptyString,
  layers: Schema.Array(
    Schema.Struct({
      number: PositiveInt,
      title: Schema.optionalKey(Schema.String),
      isDraft: Schema.optionalKey(Schema.Boolean),
      headSha: Schema.optionalKey(TrimmedNonEmptyString),
      headBranch: TrimmedNonEmptyString,
      state: PullRequestState
    })
  )
})
export type PullRequestStack = typeof PullRequestStack.Type

export const PullRequestListEntry = Schema.Struct({
  stack: Schema.optionalKey(PullRequestStackMembership),
  provider: SourceControlProviderKind,
  host: TrimmedNonEmptyString,
  projectId: ProjectId,
  projectTitle: TrimmedNonEmptyString,
  repository: TrimmedNonEmptyString,
  number: PositiveInt,
  title: TrimmedNonEmptyString,
  url: TrimmedNonEmptyString,
  author: Schema.NullOr(PullRequestActor),
  headBranch: TrimmedNonEmptyString,
  baseBranch: TrimmedNonEmptyString,
  state: PullRequestState,
  isDraft: Schema.Boolean,
  mergeability: PullRequestMergeability,
  additions: NonNegativeInt,
  deletions: NonNegativeInt,
  createdAt: IsoDateTime,
  updatedAt: IsoDateTime,
  viewerReviewRequested: Schema.Boolean,
  labels: Schema.Array(PullRequestLabel),
  reviewDecision: Schema.optionalKey(PullRequestReviewDecision),
  checksState: Schema.optionalKey(PullRequestChecksState)
})
export type PullRequestListEntry = typeof PullRequestListEntry.Type

/** One cursor for each source of a list. Keys and values mean something to the computer only. */
export const PullRequestListCursors = Schema.Record(TrimmedNonEmptyString, textUpTo(4096))
export type PullRequestListCursors = typeof PullRequestListCursors.Type

export const PullRequestProviderSummary = Schema.Struct({
  host: TrimmedNonEmptyString,
  kind: SourceControlProviderKind,
  searchesOnHost: Schema.Boolean,
  projectCount: PositiveInt,
  configured: Schema.Boolean,
  detail: Schema.NullOr(TrimmedNonEmptyString)
})
export type PullRequestProviderSummary = typeof PullRequestProviderSummary.Type

export const PullRequestListProjectError = Schema.Struct({
  projectId: ProjectId,
  projectTitle: TrimmedNonEmptyString,
  message: TrimmedNonEmptyString
})
export type PullRequestListProjectError = typeof PullRequestListProjectError.Type

export const PullRequestListResult = Schema.Struct({
  /** The viewer's login on each host. */
  viewers: Schema.Record(TrimmedNonEmptyString, TrimmedNonEmptyString),
  providers: Schema.Array(PullRequestProviderSummary),
  entries: Schema.Array(PullRequestListEntry),
  /** A project that could not be listed keeps nothing back from the others. */
  errors: Schema.Array(PullRequestListProjectError),
  truncated: Schema.Boolean,
  nextCursors: PullRequestListCursors
})
export type PullRequestListResult = typeof PullRequestListResult.Type

export const PullRequestDiffStat = Schema.Struct({
  projectId: ProjectId,
  repository: TrimmedNonEmptyString,
  number: PositiveInt,
  additions: NonNegativeInt,
  deletions: NonNegativeInt
})
export type PullRequestDiffStat = typeof PullRequestDiffStat.Type

/** One change request in brief. Unlike in a list, most counts and states may be missing. */
export const PullRequestSummary = Schema.Struct({
  provider: SourceControlProviderKind,
  projectId: ProjectId,
  repository: TrimmedNonEmptyString,
  number: PositiveInt,
  title: TrimmedNonEmptyString,
  url: TrimmedNonEmptyString,
  state: PullRequestState,
  isDraft: Schema.optionalKey(Schema.Boolean),
  headBranch: TrimmedNonEmptyString,
  baseBranch: TrimmedNonEmptyString,
  closedAt: Schema.optionalKey(Schema.NullOr(Schema.String)),
  mergedAt: Schema.optionalKey(Schema.NullOr(Schema.String)),
  updatedAt: IsoDateTime,
  author: Schema.optionalKey(Schema.NullOr(PullRequestActor)),
  additions: Schema.optionalKey(NonNegativeInt),
  deletions: Schema.optionalKey(NonNegativeInt),
  changedFiles: Schema.optionalKey(NonNegativeInt),
  reviewDecision: Schema.optionalKey(Schema.NullOr(PullRequestReviewDecision)),
  checksState: Schema.optionalKey(Schema.NullOr(PullRequestChecksState)),
  mergeability: Schema.optionalKey(PullRequestMergeability)
})
export type PullRequestSummary = typeof PullRequestSummary.Type

export const PullRequestDetail = Schema.Struct({
  provider: SourceControlProviderKind,
  capabilities: PullRequestCapabilities,
  viewerPermissions: PullRequestViewerPermissions,
  projectId: ProjectId,
  projectTitle: TrimmedNonEmptyString,
  workspaceRoot: TrimmedNonEmptyString,
  repository: TrimmedNonEmptyString,
  number: PositiveInt,
  title: TrimmedNonEmptyString,
  body: Schema.String,
  url: TrimmedNonEmptyString,
  author: Schema.NullOr(PullRequestActor),
  state: PullRequestState,
  isDraft: Schema.Boolean,
  mergeability: PullRequestMergeability,
  additions: NonNegativeInt,
  deletions: NonNegativeInt,
  changedFiles: NonNegativeInt,
  headBranch: TrimmedNonEmptyString,
  headRepositoryNameWithOwner: Schema.optionalKey(Schema.NullOr(TrimmedNonEmptyString)),
  baseBranch: TrimmedNonEmptyString,
  createdAt: IsoDateTime,
  updatedAt: IsoDateTime,
  mergedAt: Schema.NullOr(IsoDateTime),
  closedAt: Schema.NullOr(IsoDateTime),
  reviewers: Schema.Array(PullRequestActor),
  labels: Schema.Array(PullRequestLabel),
  checks: Schema.Array(PullRequestCheck),
  mergeCapabilities: PullRequestMergeCapabilities,
  /** The viewer's login on this host. */
  viewer: Schema.optionalKey(TrimmedNonEmptyString),
  baseComparison: Schema.optionalKey(PullRequestBaseComparison),
  behindBy: Schema.optionalKey(NonNegativeInt),
  autoMergeEnabled: Schema.optionalKey(Schema.Boolean),
  autoMergeMethod: Schema.optionalKey(PullRequestMergeMethod),
  workflowApprovalsRequired: Schema.optionalKey(NonNegativeInt)
})
export type PullRequestDetail = typeof PullRequestDetail.Type

const activityFields = {
  comments: Schema.Array(PullRequestComment),
  /** The number of all comments, also of those that are not in the list. */
  commentCount: NonNegativeInt,
  commentsTruncated: Schema.Boolean,
  reviewThreads: Schema.Array(PullRequestReviewThread),
  commits: Schema.Array(PullRequestCommit),
  reactions: Schema.optionalKey(Schema.Array(PullRequestReaction))
}

/** Conversation, reviews and commits, which are fetched apart from the detail. */
export const PullRequestActivity = Schema.Struct({
  author: Schema.optionalKey(Schema.NullOr(PullRequestActor)),
  reviewers: Schema.optionalKey(Schema.Array(PullRequestActor)),
  ...activityFields
})
export type PullRequestActivity = typeof PullRequestActivity.Type

/** Detail and activity in one. */
export const PullRequestDetailView = Schema.Struct({ ...PullRequestDetail.fields, ...activityFields })
export type PullRequestDetailView = typeof PullRequestDetailView.Type

/** The conversations with agents that are linked to a change request. */
export const PullRequestLinkedThreadsResult = Schema.Struct({
  threads: Schema.Array(
    Schema.Struct({
      id: ThreadId,
      projectId: ProjectId,
      title: Schema.String,
      archivedAt: Schema.NullOr(IsoDateTime)
    })
  )
})
export type PullRequestLinkedThreadsResult = typeof PullRequestLinkedThreadsResult.Type
