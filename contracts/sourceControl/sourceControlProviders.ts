import * as Schema from "effect/Schema"
import { OpaqueFailure, OptionValue, PositiveInt, TrimmedNonEmptyString, UtcDateTime } from "../schema.ts"
import { VcsDriverKind } from "./versionControlProcess.ts"

/** The code-hosting service behind a repository. */
export const SourceControlProviderKind = Schema.Literals([
  "github",
  "gitlab",
  "azure-devops",
  "bitbucket",
  "unknown"
])
export type SourceControlProviderKind = typeof SourceControlProviderKind.Type

export const SourceControlProviderInfo = Schema.Struct({
  kind: SourceControlProviderKind,
  name: TrimmedNonEmptyString,
  /** Scheme and host. May be empty. */
  baseUrl: Schema.String
})
export type SourceControlProviderInfo = typeof SourceControlProviderInfo.Type

export const ChangeRequestState = Schema.Literals(["open", "closed", "merged"])
export type ChangeRequestState = typeof ChangeRequestState.Type

/** A pull request or merge request as read from its service. */
export const ChangeRequest = Schema.Struct({
  provider: SourceControlProviderKind,
  number: PositiveInt,
  title: TrimmedNonEmptyString,
  url: Schema.String,
  baseRefName: TrimmedNonEmptyString,
  headRefName: TrimmedNonEmptyString,
  state: ChangeRequestState,
  isDraft: Schema.optionalKey(Schema.Boolean),
  closedAt: Schema.optionalKey(Schema.NullOr(Schema.String)),
  mergedAt: Schema.optionalKey(Schema.NullOr(Schema.String)),
  updatedAt: OptionValue(UtcDateTime),
  isCrossRepository: Schema.optionalKey(Schema.Boolean),
  headRepositoryNameWithOwner: Schema.optionalKey(Schema.NullOr(TrimmedNonEmptyString)),
  headRepositoryOwnerLogin: Schema.optionalKey(Schema.NullOr(TrimmedNonEmptyString))
})
export type ChangeRequest = typeof ChangeRequest.Type

export const SourceControlRepositoryCloneUrls = Schema.Struct({
  nameWithOwner: TrimmedNonEmptyString,
  /** The HTTPS address. */
  url: TrimmedNonEmptyString,
  sshUrl: TrimmedNonEmptyString
})
export type SourceControlRepositoryCloneUrls = typeof SourceControlRepositoryCloneUrls.Type

export const SourceControlRepositoryInfo = Schema.Struct({
  provider: SourceControlProviderKind,
  ...SourceControlRepositoryCloneUrls.fields
})
export type SourceControlRepositoryInfo = typeof SourceControlRepositoryInfo.Type

export const SourceControlRepositoryLookupInput = Schema.Struct({
  provider: SourceControlProviderKind,
  repository: TrimmedNonEmptyString,
  cwd: Schema.optionalKey(TrimmedNonEmptyString)
})
export type SourceControlRepositoryLookupInput = typeof SourceControlRepositoryLookupInput.Type

/** How a repository is addressed. "auto" leaves it to the computer. */
export const SourceControlCloneProtocol = Schema.Literals(["auto", "ssh", "https"])
export type SourceControlCloneProtocol = typeof SourceControlCloneProtocol.Type

/** The source is named by service and repository, or by its address. */
export const SourceControlCloneRepositoryInput = Schema.Struct({
  provider: Schema.optionalKey(SourceControlProviderKind),
  repository: Schema.optionalKey(TrimmedNonEmptyString),
  remoteUrl: Schema.optionalKey(TrimmedNonEmptyString),
  destinationPath: TrimmedNonEmptyString,
  protocol: Schema.optionalKey(SourceControlCloneProtocol)
})
export type SourceControlCloneRepositoryInput = typeof SourceControlCloneRepositoryInput.Type

export const SourceControlCloneRepositoryResult = Schema.Struct({
  cwd: TrimmedNonEmptyString,
  remoteUrl: TrimmedNonEmptyString,
  repository: Schema.NullOr(SourceControlRepositoryInfo)
})
export type SourceControlCloneRepositoryResult = typeof SourceControlCloneRepositoryResult.Type

export const SourceControlRepositoryVisibility = Schema.Literals(["private", "public"])
export type SourceControlRepositoryVisibility = typeof SourceControlRepositoryVisibility.Type

/** Creates a repository on a service from a local one, and connects the two. */
export const SourceControlPublishRepositoryInput = Schema.Struct({
  cwd: TrimmedNonEmptyString,
  provider: SourceControlProviderKind,
  repository: TrimmedNonEmptyString,
  visibility: SourceControlRepositoryVisibility,
  remoteName: Schema.optionalKey(TrimmedNonEmptyString),
  protocol: Schema.optionalKey(SourceControlCloneProtocol)
})
export type SourceControlPublishRepositoryInput = typeof SourceControlPublishRepositoryInput.Type

/** "remote_added": the remote is there, but nothing was pushed to it. */
export const SourceControlPublishStatus = Schema.Literals(["pushed", "remote_added"])
export type SourceControlPublishStatus = typeof SourceControlPublishStatus.Type

export const SourceControlPublishRepositoryResult = Schema.Struct({
  repository: SourceControlRepositoryInfo,
  remoteName: TrimmedNonEmptyString,
  remoteUrl: TrimmedNonEmptyString,
  branch: TrimmedNonEmptyString,
  upstreamBranch: Schema.optionalKey(TrimmedNonEmptyString),
  status: SourceControlPublishStatus
})
export type SourceControlPublishRepositoryResult = typeof SourceControlPublishRepositoryResult.Type

export const SourceControlProviderAuthStatus = Schema.Literals([
  "authenticated",
  "unauthenticated",
  "unknown"
])
export type SourceControlProviderAuthStatus = typeof SourceControlProviderAuthStatus.Type

/** Whether a service's tool is signed in, and as whom. */
export const SourceControlProviderAuth = Schema.Struct({
  status: SourceControlProviderAuthStatus,
  account: OptionValue(TrimmedNonEmptyString),
  host: OptionValue(TrimmedNonEmptyString),
  detail: OptionValue(TrimmedNonEmptyString)
})
export type SourceControlProviderAuth = typeof SourceControlProviderAuth.Type

export const SourceControlDiscoveryStatus = Schema.Literals(["available", "missing"])
export type SourceControlDiscoveryStatus = typeof SourceControlDiscoveryStatus.Type

const toolFields = {
  label: TrimmedNonEmptyString,
  executable: Schema.optionalKey(TrimmedNonEmptyString),
  status: SourceControlDiscoveryStatus,
  version: OptionValue(TrimmedNonEmptyString),
  installHint: TrimmedNonEmptyString,
  detail: OptionValue(TrimmedNonEmptyString)
}

export const VcsDiscoveryItem = Schema.Struct({
  kind: VcsDriverKind,
  /** Whether the computer's server can work with this tool. */
  implemented: Schema.Boolean,
  ...toolFields
})
export type VcsDiscoveryItem = typeof VcsDiscoveryItem.Type

export const SourceControlProviderDiscoveryItem = Schema.Struct({
  kind: SourceControlProviderKind,
  ...toolFields,
  auth: SourceControlProviderAuth
})
export type SourceControlProviderDiscoveryItem = typeof SourceControlProviderDiscoveryItem.Type

export const SourceControlDiscoveryResult = Schema.Struct({
  versionControlSystems: Schema.Array(VcsDiscoveryItem),
  sourceControlProviders: Schema.Array(SourceControlProviderDiscoveryItem)
})
export type SourceControlDiscoveryResult = typeof SourceControlDiscoveryResult.Type

/** A service or its tool failed during a git operation. */
export class SourceControlProviderError extends Schema.TaggedError<SourceControlProviderError>()(
  "SourceControlProviderError",
  {
    provider: SourceControlProviderKind,
    operation: Schema.String,
    cwd: Schema.String,
    command: Schema.optionalKey(Schema.String),
    repository: Schema.optionalKey(Schema.String),
    reference: Schema.optionalKey(Schema.String),
    detail: Schema.String,
    cause: Schema.optionalKey(OpaqueFailure)
  }
) {
  override get message() {
    return `Source control provider ${this.provider} failed in ${this.operation}: ${this.detail}`
  }
}

/** A lookup, clone or publish failed. */
export class SourceControlRepositoryError extends Schema.TaggedError<SourceControlRepositoryError>()(
  "SourceControlRepositoryError",
  {
    provider: SourceControlProviderKind,
    operation: Schema.String,
    detail: Schema.String,
    cause: Schema.optionalKey(OpaqueFailure)
  }
) {
  override get message() {
    return `Source control repository operation ${this.operation} failed for ${this.provider}: ${this.detail}`
  }
}
