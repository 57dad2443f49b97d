import * as Schema from "effect/Schema"
import { TrimmedNonEmptyString } from "../schema.ts"

// The words with which every code host's change requests are described, whatever the host calls them.

/** Which change requests a list asks for, seen from the viewer. */
export const PullRequestInvolvement = Schema.Literals(["all", "reviewing", "authored"])
export type PullRequestInvolvement = typeof PullRequestInvolvement.Type

export const PullRequestState = Schema.Literals(["open", "closed", "merged"])
export type PullRequestState = typeof PullRequestState.Type

export const PullRequestListState = Schema.Literals(["all", "open", "closed", "merged"])
export type PullRequestListState = typeof PullRequestListState.Type

export const PullRequestReviewDecision = Schema.Literals(["approved", "changes-requested", "review-required"])
export type PullRequestReviewDecision = typeof PullRequestReviewDecision.Type

/** The result of all checks taken together. */
export const PullRequestChecksState = Schema.Literals(["passing", "failing", "pending"])
export type PullRequestChecksState = typeof PullRequestChecksState.Type

export const PullRequestMergeability = Schema.Literals(["mergeable", "conflicting", "unknown"])
export type PullRequestMergeability = typeof PullRequestMergeability.Type

export const PullRequestMergeMethod = Schema.Literals(["merge", "squash", "rebase"])
export type PullRequestMergeMethod = typeof PullRequestMergeMethod.Type

export const PullRequestAction = Schema.Literals([
  "merge",
  "ready",
  "draft",
  "close",
  "reopen",
  "update-branch",
  "enable-auto-merge",
  "disable-auto-merge",
  "revert",
  "approve-workflows"
])
export type PullRequestAction = typeof PullRequestAction.Type

/** How "update-branch" brings the head up to date. */
export const PullRequestUpdateMethod = Schema.Literals(["merge", "rebase"])
export type PullRequestUpdateMethod = typeof PullRequestUpdateMethod.Type

export const PullRequestBaseComparison = Schema.Literals(["up-to-date", "behind", "unknown"])
export type PullRequestBaseComparison = typeof PullRequestBaseComparison.Type

export const PullRequestCheckStatus = Schema.Literals([
  "pending",
  "action-required",
  "success",
  "failure",
  "skipped",
  "neutral",
  "cancelled"
])
export type PullRequestCheckStatus = typeof PullRequestCheckStatus.Type

export const PullRequestReactionContent = Schema.Literals([
  "thumbs-up",
  "thumbs-down",
  "laugh",
  "hooray",
  "confused",
  "heart",
  "rocket",
  "eyes"
])
export type PullRequestReactionContent = typeof PullRequestReactionContent.Type

/** A comment on the conversation, a comment on a line of the diff, or a submitted review. */
export const PullRequestCommentKind = Schema.Literals(["issue-comment", "review-comment", "review"])
export type PullRequestCommentKind = typeof PullRequestCommentKind.Type

export const PullRequestDiffSide = Schema.Literals(["left", "right"])
export type PullRequestDiffSide = typeof PullRequestDiffSide.Type

export const PullRequestReviewVerdict = Schema.Literals(["comment", "approve", "request-changes"])
export type PullRequestReviewVerdict = typeof PullRequestReviewVerdict.Type

export const PullRequestReviewerKind = Schema.Literals(["user", "team"])
export type PullRequestReviewerKind = typeof PullRequestReviewerKind.Type

/** A person on the code host. */
export const PullRequestActor = Schema.Struct({
  login: TrimmedNonEmptyString,
  name: Schema.NullOr(Schema.String),
  avatarUrl: Schema.NullOr(Schema.String)
})
export type PullRequestActor = typeof PullRequestActor.Type
