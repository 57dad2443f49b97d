import * as RpcGroup from "effect/rpc/RpcGroup"
import * as Schema from "effect/Schema"
import { declareRequest, declareStream } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import { NonNegativeInt } from "../schema.ts"
import {
  GitCommandError,
  GitManagerServiceError,
  GitPreparePullRequestThreadInput,
  GitPreparePullRequestThreadResult,
  GitPullRequestRefInput,
  GitResolvePullRequestResult,
  VcsCreateRefInput,
  VcsCreateRefResult,
  VcsCreateWorktreeInput,
  VcsCreateWorktreeResult,
  VcsInitInput,
  VcsListRefsInput,
  VcsListRefsResult,
  VcsPullInput,
  VcsPullResult,
  VcsRemoveWorktreeInput,
  VcsStatusInput,
  VcsStatusResult,
  VcsStatusStreamEvent,
  VcsSwitchRefInput,
  VcsSwitchRefResult
} from "./gitOperations.ts"
import { GitActionProgressEvent, GitRunStackedActionInput } from "./gitStackedActions.ts"
import * as Actions from "./pullRequestActions.ts"
import * as Records from "./pullRequestRecords.ts"
import {
  SourceControlCloneRepositoryInput,
  SourceControlCloneRepositoryResult,
  SourceControlDiscoveryResult,
  SourceControlPublishRepositoryInput,
  SourceControlPublishRepositoryResult,
  SourceControlRepositoryError,
  SourceControlRepositoryInfo,
  SourceControlRepositoryLookupInput
} from "./sourceControlProviders.ts"
import { VcsError } from "./versionControlProcess.ts"

export const VersionControlRpcs = RpcGroup.make(
  declareRequest(WS_METHODS.vcsPull, {
    payload: VcsPullInput,
    success: VcsPullResult,
    errors: [GitCommandError]
  }),
  declareRequest(WS_METHODS.vcsRefreshStatus, {
    payload: VcsStatusInput,
    success: VcsStatusResult,
    errors: [GitManagerServiceError]
  }),
  declareRequest(WS_METHODS.vcsListRefs, {
    payload: VcsListRefsInput,
    success: VcsListRefsResult,
    errors: [GitCommandError]
  }),
  declareRequest(WS_METHODS.vcsCreateWorktree, {
    payload: VcsCreateWorktreeInput,
    success: VcsCreateWorktreeResult,
    errors: [GitCommandError]
  }),
  declareRequest(WS_METHODS.vcsRemoveWorktree, {
    payload: VcsRemoveWorktreeInput,
    errors: [GitCommandError]
  }),
  declareRequest(WS_METHODS.vcsCreateRef, {
    payload: VcsCreateRefInput,
    success: VcsCreateRefResult,
    errors: [GitCommandError]
  }),
  declareRequest(WS_METHODS.vcsSwitchRef, {
    payload: VcsSwitchRefInput,
    success: VcsSwitchRefResult,
    errors: [GitCommandError]
  }),
  declareRequest(WS_METHODS.vcsInit, { payload: VcsInitInput, errors: [VcsError] }),
  declareStream(WS_METHODS.gitRunStackedAction, {
    payload: GitRunStackedActionInput,
    success: GitActionProgressEvent,
    errors: [GitManagerServiceError]
  }),
  declareRequest(WS_METHODS.gitResolvePullRequest, {
    payload: GitPullRequestRefInput,
    success: GitResolvePullRequestResult,
    errors: [GitManagerServiceError]
  }),
  declareRequest(WS_METHODS.gitPreparePullRequestThread, {
    payload: GitPreparePullRequestThreadInput,
    success: GitPreparePullRequestThreadResult,
    errors: [GitManagerServiceError]
  }),
  declareStream(WS_METHODS.subscribeVcsStatus, {
    payload: VcsStatusInput,
    success: VcsStatusStreamEvent,
    errors: [GitManagerServiceError]
  })
)

export const SourceControlRpcs = RpcGroup.make(
  declareRequest(WS_METHODS.serverDiscoverSourceControl, { success: SourceControlDiscoveryResult }),
  declareRequest(WS_METHODS.sourceControlLookupRepository, {
    payload: SourceControlRepositoryLookupInput,
    success: SourceControlRepositoryInfo,
    errors: [SourceControlRepositoryError]
  }),
  declareRequest(WS_METHODS.sourceControlCloneRepository, {
    payload: SourceControlCloneRepositoryInput,
    success: SourceControlCloneRepositoryResult,
    errors: [SourceControlRepositoryError]
  }),
  declareRequest(WS_METHODS.sourceControlPublishRepository, {
    payload: SourceControlPublishRepositoryInput,
    success: SourceControlPublishRepositoryResult,
    errors: [SourceControlRepositoryError]
  })
)

const errors = [Actions.PullRequestUnavailableError, Actions.PullRequestOperationError] as const

export const PullRequestRpcs = RpcGroup.make(
  declareRequest(WS_METHODS.pullRequestsList, {
    payload: Actions.PullRequestListInput,
    success: Records.PullRequestListResult,
    errors
  }),
  declareRequest(WS_METHODS.pullRequestsListStats, {
    payload: Actions.PullRequestListStatsInput,
    success: Actions.PullRequestListStatsResult,
    errors
  }),
  declareRequest(WS_METHODS.pullRequestsSummary, {
    payload: Actions.PullRequestRef,
    success: Records.PullRequestSummary,
    errors
  }),
  declareRequest(WS_METHODS.pullRequestsStack, {
    payload: Actions.PullRequestRef,
    success: Schema.NullOr(Records.PullRequestStack),
    errors
  }),
  declareRequest(WS_METHODS.pullRequestsLinkedThreads, {
    payload: Actions.PullRequestRef,
    success: Records.PullRequestLinkedThreadsResult,
    errors
  }),
  declareRequest(WS_METHODS.pullRequestsDetail, {
    payload: Actions.PullRequestRef,
    success: Records.PullRequestDetail,
    errors
  }),
  declareRequest(WS_METHODS.pullRequestsActivity, {
    payload: Actions.PullRequestRef,
    success: Records.PullRequestActivity,
    errors
  }),
  declareRequest(WS_METHODS.pullRequestsThreadComments, {
    payload: Actions.PullRequestThreadCommentsInput,
    success: Actions.PullRequestThreadCommentsResult,
    errors
  }),
  declareRequest(WS_METHODS.pullRequestsDiffFileContents, {
    payload: Actions.PullRequestDiffFileContentsInput,
    success: Actions.PullRequestDiffFileContentsResult,
    errors
  }),
  declareRequest(WS_METHODS.pullRequestsRunAction, { payload: Actions.PullRequestActionInput, errors }),
  declareRequest(WS_METHODS.pullRequestsUpdate, { payload: Actions.PullRequestUpdateInput, errors }),
  declareRequest(WS_METHODS.pullRequestsComment, { payload: Actions.PullRequestCommentInput, errors }),
  declareRequest(WS_METHODS.pullRequestsUpdateComment, {
    payload: Actions.PullRequestCommentUpdateInput,
    errors
  }),
  declareRequest(WS_METHODS.pullRequestsSubmitReview, {
    payload: Actions.PullRequestSubmitReviewInput,
    errors
  }),
  declareRequest(WS_METHODS.pullRequestsReplyToThread, {
    payload: Actions.PullRequestThreadReplyInput,
    errors
  }),
  declareRequest(WS_METHODS.pullRequestsSetThreadResolution, {
    payload: Actions.PullRequestThreadResolutionInput,
    errors
  }),
  declareRequest(WS_METHODS.pullRequestsSetReaction, { payload: Actions.PullRequestReactionInput, errors }),
  declareRequest(WS_METHODS.pullRequestsInvalidate, { payload: Actions.PullRequestInvalidateInput, errors }),
  declareStream(WS_METHODS.pullRequestsSubscribeRefreshes, { success: NonNegativeInt }),
  declareRequest(WS_METHODS.pullRequestsReviewerCandidates, {
    payload: Actions.PullRequestRef,
    success: Records.PullRequestReviewerCandidateList,
    errors
  }),
  declareRequest(WS_METHODS.pullRequestsRequestReviewers, {
    payload: Actions.PullRequestReviewerRequestInput,
    errors
  }),
  declareRequest(WS_METHODS.pullRequestsLabelCandidates, {
    payload: Actions.PullRequestRef,
    success: Records.PullRequestLabelCandidateList,
    errors
  }),
  declareRequest(WS_METHODS.pullRequestsSetLabels, { payload: Actions.PullRequestLabelChangeInput, errors })
)
