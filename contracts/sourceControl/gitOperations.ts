import * as Schema from "effect/Schema"
import { ThreadId } from "../identifiers.ts"
import {
  NonNegativeInt,
  OpaqueFailure,
  PositiveInt,
  TrimmedNonEmptyString,
  textUpTo,
  withDefault
} from "../schema.ts"
import { SourceControlProviderError, SourceControlProviderInfo } from "./sourceControlProviders.ts"
import { VcsDriverKind } from "./versionControlProcess.ts"

export const VcsRef = Schema.Struct({
  name: TrimmedNonEmptyString,
  isRemote: Schema.optionalKey(Schema.Boolean),
  remoteName: Schema.optionalKey(TrimmedNonEmptyString),
  current: Schema.Boolean,
  isDefault: Schema.Boolean,
  /** The worktree that has the ref checked out. */
  worktreePath: Schema.NullOr(TrimmedNonEmptyString)
})
export type VcsRef = typeof VcsRef.Type

export const VcsListRefsInput = Schema.Struct({
  cwd: TrimmedNonEmptyString,
  query: Schema.optionalKey(textUpTo(256)),
  cursor: Schema.optionalKey(NonNegativeInt),
  includeMatchingRemoteRefs: Schema.optionalKey(Schema.Boolean),
  refKind: Schema.optionalKey(Schema.Literals(["all", "local", "remote"])),
  refresh: Schema.optionalKey(Schema.Boolean),
  limit: Schema.optionalKey(PositiveInt.check(Schema.isLessThanOrEqualTo(200)))
})
export type VcsListRefsInput = typeof VcsListRefsInput.Type

export const VcsListRefsResult = Schema.Struct({
  refs: Schema.Array(VcsRef),
  isRepo: Schema.Boolean,
  hasPrimaryRemote: Schema.Boolean,
  nextCursor: Schema.NullOr(NonNegativeInt),
  /** The number of all refs that match, not only of those on this page. */
  totalCount: NonNegativeInt
})
export type VcsListRefsResult = typeof VcsListRefsResult.Type

export const VcsCreateWorktreeInput = Schema.Struct({
  cwd: TrimmedNonEmptyString,
  refName: TrimmedNonEmptyString,
  newRefName: Schema.optionalKey(TrimmedNonEmptyString),
  baseRefName: Schema.optionalKey(TrimmedNonEmptyString),
  path: Schema.NullOr(TrimmedNonEmptyString)
})
export type VcsCreateWorktreeInput = typeof VcsCreateWorktreeInput.Type

export const VcsCreateWorktreeResult = Schema.Struct({
  worktree: Schema.Struct({ path: TrimmedNonEmptyString, refName: TrimmedNonEmptyString })
})
export type VcsCreateWorktreeResult = typeof VcsCreateWorktreeResult.Type

export const VcsRemoveWorktreeInput = Schema.Struct({
  cwd: TrimmedNonEmptyString,
  path: TrimmedNonEmptyString,
  force: Schema.optionalKey(Schema.Boolean)
})
export type VcsRemoveWorktreeInput = typeof VcsRemoveWorktreeInput.Type

export const VcsCreateRefInput = Schema.Struct({
  cwd: TrimmedNonEmptyString,
  refName: TrimmedNonEmptyString,
  switchRef: Schema.optionalKey(Schema.Boolean)
})
export type VcsCreateRefInput = typeof VcsCreateRefInput.Type

export const VcsCreateRefResult = Schema.Struct({ refName: TrimmedNonEmptyString })
export type VcsCreateRefResult = typeof VcsCreateRefResult.Type

export const VcsSwitchRefInput = Schema.Struct({ cwd: TrimmedNonEmptyString, refName: TrimmedNonEmptyString })
export type VcsSwitchRefInput = typeof VcsSwitchRefInput.Type

export const VcsSwitchRefResult = Schema.Struct({ refName: Schema.NullOr(TrimmedNonEmptyString) })
export type VcsSwitchRefResult = typeof VcsSwitchRefResult.Type

export const VcsInitInput = Schema.Struct({
  cwd: TrimmedNonEmptyString,
  kind: Schema.optionalKey(VcsDriverKind)
})
export type VcsInitInput = typeof VcsInitInput.Type

export const VcsPullInput = Schema.Struct({ cwd: TrimmedNonEmptyString })
export type VcsPullInput = typeof VcsPullInput.Type

export const VcsPullResult = Schema.Struct({
  status: Schema.Literals(["pulled", "skipped_up_to_date"]),
  refName: TrimmedNonEmptyString,
  upstreamRef: Schema.NullOr(TrimmedNonEmptyString)
})
export type VcsPullResult = typeof VcsPullResult.Type

export const VcsStatusInput = Schema.Struct({ cwd: TrimmedNonEmptyString })
export type VcsStatusInput = typeof VcsStatusInput.Type

export const VcsStatusLocalResult = Schema.Struct({
  isRepo: Schema.Boolean,
  sourceControlProvider: Schema.optionalKey(SourceControlProviderInfo),
  hasPrimaryRemote: Schema.Boolean,
  isDefaultRef: Schema.Boolean,
  refName: Schema.NullOr(TrimmedNonEmptyString),
  hasWorkingTreeChanges: Schema.Boolean,
  workingTree: Schema.Struct({
    files: Schema.Array(
      Schema.Struct({
        path: TrimmedNonEmptyString,
        insertions: NonNegativeInt,
        deletions: NonNegativeInt
      })
    ),
    insertions: NonNegativeInt,
    deletions: NonNegativeInt
  })
})
export type VcsStatusLocalResult = typeof VcsStatusLocalResult.Type

const pullRequestState = Schema.Literals(["open", "closed", "merged"])

export const VcsStatusRemoteResult = Schema.Struct({
  hasUpstream: Schema.Boolean,
  aheadCount: NonNegativeInt,
  behindCount: NonNegativeInt,
  aheadOfDefaultCount: Schema.optionalKey(NonNegativeInt),
  pr: Schema.NullOr(
    Schema.Struct({
      number: PositiveInt,
      title: TrimmedNonEmptyString,
      url: Schema.String,
      baseRef: TrimmedNonEmptyString,
      headRef: TrimmedNonEmptyString,
      state: pullRequestState,
      isDraft: Schema.optionalKey(Schema.Boolean),
      updatedAt: Schema.optionalKey(Schema.NullOr(Schema.String))
    })
  )
})
export type VcsStatusRemoteResult = typeof VcsStatusRemoteResult.Type

export const VcsStatusResult = Schema.Struct({
  ...VcsStatusLocalResult.fields,
  ...VcsStatusRemoteResult.fields
})
export type VcsStatusResult = typeof VcsStatusResult.Type

/** An update replaces one half of the status. A remote half of null means that nothing is known of the remote. */
export const VcsStatusStreamEvent = Schema.Union([
  Schema.TaggedStruct("snapshot", {
    local: VcsStatusLocalResult,
    remote: Schema.NullOr(VcsStatusRemoteResult)
  }),
  Schema.TaggedStruct("localUpdated", { local: VcsStatusLocalResult }),
  Schema.TaggedStruct("remoteUpdated", { remote: Schema.NullOr(VcsStatusRemoteResult) })
])
export type VcsStatusStreamEvent = typeof VcsStatusStreamEvent.Type

export const GitPullRequestRefInput = Schema.Struct({
  cwd: TrimmedNonEmptyString,
  reference: TrimmedNonEmptyString
})
export type GitPullRequestRefInput = typeof GitPullRequestRefInput.Type

/** Checks a pull request's branch out, in the project's folder or in a worktree of its own. */
export const GitPreparePullRequestThreadInput = Schema.Struct({
  ...GitPullRequestRefInput.fields,
  mode: Schema.Literals(["local", "worktree"]),
  threadId: Schema.optionalKey(ThreadId)
})
export type GitPreparePullRequestThreadInput = typeof GitPreparePullRequestThreadInput.Type

const ResolvedPullRequest = Schema.Struct({
  number: PositiveInt,
  title: TrimmedNonEmptyString,
  url: Schema.String,
  baseBranch: TrimmedNonEmptyString,
  headBranch: TrimmedNonEmptyString,
  state: pullRequestState
})

export const GitResolvePullRequestResult = Schema.Struct({ pullRequest: ResolvedPullRequest })
export type GitResolvePullRequestResult = typeof GitResolvePullRequestResult.Type

export const GitPreparePullRequestThreadResult = Schema.Struct({
  pullRequest: ResolvedPullRequest,
  branch: TrimmedNonEmptyString,
  worktreePath: Schema.NullOr(TrimmedNonEmptyString),
  isOnPullRequestHead: withDefault(Schema.Boolean, true)
})
export type GitPreparePullRequestThreadResult = typeof GitPreparePullRequestThreadResult.Type

export class GitCommandError extends Schema.TaggedError<GitCommandError>()("GitCommandError", {
  operation: Schema.String,
  command: Schema.String,
  cwd: Schema.String,
  argumentCount: Schema.optionalKey(Schema.Finite),
  exitCode: Schema.optionalKey(Schema.Finite),
  stdoutLength: Schema.optionalKey(Schema.Finite),
  stderrLength: Schema.optionalKey(Schema.Finite),
  outputLength: Schema.optionalKey(Schema.Finite),
  detail: Schema.String,
  cause: Schema.optionalKey(OpaqueFailure)
}) {
  override get message() {
    return `Git command failed in ${this.operation} (${this.cwd}): ${this.detail}`
  }
}

export class TextGenerationError extends Schema.TaggedError<TextGenerationError>()("TextGenerationError", {
  operation: Schema.String,
  detail: Schema.String,
  cause: Schema.optionalKey(OpaqueFailure)
}) {
  override get message() {
    return `Text generation failed in ${this.operation}: ${this.detail}`
  }
}

export class GitManagerError extends Schema.TaggedError<GitManagerError>()("GitManagerError", {
  operation: Schema.String,
  cwd: Schema.String,
  detail: Schema.String,
  cause: Schema.optionalKey(OpaqueFailure)
}) {
  override get message() {
    return `Git manager failed in ${this.operation}: ${this.detail}`
  }
}

export class GitPullRequestMaterializationError extends Schema.TaggedError<GitPullRequestMaterializationError>()(
  "GitPullRequestMaterializationError",
  {
    cwd: TrimmedNonEmptyString,
    pullRequestNumber: PositiveInt,
    headRepository: Schema.NullOr(TrimmedNonEmptyString),
    headBranch: TrimmedNonEmptyString,
    localBranch: TrimmedNonEmptyString,
    cause: OpaqueFailure
  }
) {
  override get message() {
    return `Failed to materialize pull request #${this.pullRequestNumber} branch ${this.headBranch} as ${this.localBranch}.`
  }
}

/** Every failure of the status, of a stacked action and of the pull-request operations. */
export const GitManagerServiceError = Schema.Union([
  GitManagerError,
  GitPullRequestMaterializationError,
  GitCommandError,
  SourceControlProviderError,
  TextGenerationError
])
export type GitManagerServiceError = typeof GitManagerServiceError.Type
