import * as Schema from "effect/Schema"
import { EnvironmentId, ProjectId, ThreadId } from "../identifiers.ts"
import { ForwardCompatibleOptional, PositiveInt, TrimmedNonEmptyString, withDefault } from "../schema.ts"

export const ExecutionEnvironmentPlatformOs = Schema.Literals(["darwin", "linux", "windows", "unknown"])
export type ExecutionEnvironmentPlatformOs = typeof ExecutionEnvironmentPlatformOs.Type

export const ExecutionEnvironmentPlatformArch = Schema.Literals(["arm64", "x64", "other"])
export type ExecutionEnvironmentPlatformArch = typeof ExecutionEnvironmentPlatformArch.Type

export const ENVIRONMENT_MACHINE_KINDS = [
  "server",
  "cloud",
  "linux",
  "desktop",
  "laptop",
  "mac-mini",
  "mac-studio"
] as const

/** Picks a computer's icon and label. */
export const EnvironmentMachineKind = Schema.Literals(ENVIRONMENT_MACHINE_KINDS)
export type EnvironmentMachineKind = typeof EnvironmentMachineKind.Type

export const isEnvironmentMachineKind = Schema.is(EnvironmentMachineKind)

export const ExecutionEnvironmentPlatform = Schema.Struct({
  os: ExecutionEnvironmentPlatformOs,
  arch: ExecutionEnvironmentPlatformArch,
  machine: ForwardCompatibleOptional(EnvironmentMachineKind)
})
export type ExecutionEnvironmentPlatform = typeof ExecutionEnvironmentPlatform.Type

// Where `version` has to be 1, a later version switches the capability off for this reader. Where it can be any whole
// number, the reader compares it itself.

/** Limits of uploading an attachment in chunks. */
export const VeskoraAttachmentTransferCapability = Schema.Struct({
  version: Schema.Literal(1),
  chunkBytes: PositiveInt,
  maxUploadBytes: PositiveInt,
  maxAttachmentsPerMessage: PositiveInt,
  acceptedExtensions: Schema.Array(Schema.String)
})
export type VeskoraAttachmentTransferCapability = typeof VeskoraAttachmentTransferCapability.Type

/** Limits of downloading a case file in chunks. */
export const VeskoraCaseFileTransferCapability = Schema.Struct({
  version: Schema.Literal(1),
  chunkBytes: PositiveInt,
  maxFileBytes: PositiveInt
})
export type VeskoraCaseFileTransferCapability = typeof VeskoraCaseFileTransferCapability.Type

/** Formats, such as "docx", into which the computer can export. */
export const VeskoraFormatsCapability = Schema.Struct({
  version: Schema.Literal(1),
  formats: Schema.Array(Schema.String)
})
export type VeskoraFormatsCapability = typeof VeskoraFormatsCapability.Type

/** Limits of one recording sent for transcription. */
export const VeskoraVoiceTranscribeCapability = Schema.Struct({
  version: Schema.Literal(1),
  maxDurationMs: PositiveInt,
  maxAudioBytes: PositiveInt
})
export type VeskoraVoiceTranscribeCapability = typeof VeskoraVoiceTranscribeCapability.Type

export const VeskoraThreadActionsCapability = Schema.Struct({
  version: Schema.Literal(1),
  rename: Schema.Boolean,
  addToProject: Schema.Boolean,
  retry: Schema.Boolean,
  delete: Schema.optionalKey(Schema.Boolean)
})
export type VeskoraThreadActionsCapability = typeof VeskoraThreadActionsCapability.Type

export const VeskoraVersionCapability = Schema.Struct({ version: Schema.Int })
export type VeskoraVersionCapability = typeof VeskoraVersionCapability.Type

export const VeskoraAssistantCapability = Schema.Struct({ version: Schema.Int, actions: Schema.Boolean })
export type VeskoraAssistantCapability = typeof VeskoraAssistantCapability.Type

export const VeskoraFlowCapability = Schema.Struct({ version: Schema.Literal(1) })
export type VeskoraFlowCapability = typeof VeskoraFlowCapability.Type

/** The kinds of rich block that the computer's assistant writes into its markdown. */
export const VeskoraRichBlocksCapability = Schema.Struct({
  version: Schema.Literal(1),
  kinds: Schema.Array(Schema.String)
})
export type VeskoraRichBlocksCapability = typeof VeskoraRichBlocksCapability.Type

/** The actions on rich blocks that the computer accepts. */
export const VeskoraBlockActionsCapability = Schema.Struct({
  version: Schema.Literal(1),
  actions: Schema.Array(Schema.String)
})
export type VeskoraBlockActionsCapability = typeof VeskoraBlockActionsCapability.Type

export const FileAttachmentsCapability = Schema.Struct({ maxUploadBytes: PositiveInt })
export type FileAttachmentsCapability = typeof FileAttachmentsCapability.Type

/** How a server restarts into an update. What an update then reports is a `ServerSelfUpdateMethod`. */
export const ServerSelfUpdateCapability = Schema.Literals(["boot-service", "respawn", "desktop-managed"])
export type ServerSelfUpdateCapability = typeof ServerSelfUpdateCapability.Type

/** With "desktop-app" the result carries a token with which the client commits the update. */
export const ServerSelfUpdateMethod = Schema.Literals(["boot-service", "respawn", "desktop-app"])
export type ServerSelfUpdateMethod = typeof ServerSelfUpdateMethod.Type

const flag = Schema.optionalKey(Schema.Boolean)
const version = ForwardCompatibleOptional(VeskoraVersionCapability)

/** What a computer can do. An absent key means that the feature is not there; a flag is on only when true. */
export const ExecutionEnvironmentCapabilities = Schema.Struct({
  repositoryIdentity: withDefault(Schema.Boolean, false),
  connectionProbe: flag,
  veskoraDeviceRegister: flag,
  attachmentUploads: flag,
  questionAttachments: flag,
  veskoraAttachmentTransfer: ForwardCompatibleOptional(VeskoraAttachmentTransferCapability),
  veskoraCaseFileTransfer: ForwardCompatibleOptional(VeskoraCaseFileTransferCapability),
  veskoraDocumentExport: ForwardCompatibleOptional(VeskoraFormatsCapability),
  veskoraMessageExport: ForwardCompatibleOptional(VeskoraFormatsCapability),
  veskoraVoiceTranscribe: ForwardCompatibleOptional(VeskoraVoiceTranscribeCapability),
  veskoraThreadActions: ForwardCompatibleOptional(VeskoraThreadActionsCapability),
  veskoraConversationSync: version,
  veskoraWorkbench: version,
  veskoraCase: version,
  veskoraRevenue: version,
  veskoraAssistant: ForwardCompatibleOptional(VeskoraAssistantCapability),
  veskoraCapture: version,
  veskoraOfflineSync: version,
  veskoraContractReview: version,
  veskoraImageProcessing: version,
  veskoraFlow: ForwardCompatibleOptional(VeskoraFlowCapability),
  veskoraRichBlocks: ForwardCompatibleOptional(VeskoraRichBlocksCapability),
  veskoraBlockActions: ForwardCompatibleOptional(VeskoraBlockActionsCapability),
  fileAttachments: Schema.optionalKey(FileAttachmentsCapability),
  pullRequests: flag,
  threadSettlement: flag,
  threadAutoSettlement: flag,
  threadRestartContinuation: flag,
  threadSnooze: flag,
  environmentThemes: flag,
  usageLimitSources: flag,
  usagePriceOverrides: flag,
  threadPinning: flag,
  threadPinReorder: flag,
  threadActiveReorder: flag,
  threadTitleRegeneration: flag,
  threadPullRequestLinking: flag,
  threadPullRequests: flag,
  pullRequestStackActions: flag,
  serverSelfUpdate: Schema.optionalKey(ServerSelfUpdateCapability),
  serverSelfUpdateProgress: flag,
  serverUpdateThreadContinuation: flag,
  agentActivityPublishing: flag,
  environmentIcon: flag,
  desktopAppUpdate: flag
})
export type ExecutionEnvironmentCapabilities = typeof ExecutionEnvironmentCapabilities.Type

/** What a computer's server says about itself. */
export const ExecutionEnvironmentDescriptor = Schema.Struct({
  environmentId: EnvironmentId,
  label: TrimmedNonEmptyString,
  platform: ExecutionEnvironmentPlatform,
  /** Compared for equality only, to see that an update has taken effect. */
  serverVersion: TrimmedNonEmptyString,
  capabilities: ExecutionEnvironmentCapabilities
})
export type ExecutionEnvironmentDescriptor = typeof ExecutionEnvironmentDescriptor.Type

/** A client's connection to a computer, for clients that report it. */
export const EnvironmentConnectionState = Schema.Literals([
  "connecting",
  "connected",
  "disconnected",
  "error"
])
export type EnvironmentConnectionState = typeof EnvironmentConnectionState.Type

/** Where a new thread works: in the current checkout, or in a fresh worktree. */
export const ThreadEnvMode = Schema.Literals(["local", "worktree"])
export type ThreadEnvMode = typeof ThreadEnvMode.Type

export const RepositoryIdentityLocator = Schema.Struct({
  source: Schema.Literal("git-remote"),
  remoteName: TrimmedNonEmptyString,
  remoteUrl: TrimmedNonEmptyString
})
export type RepositoryIdentityLocator = typeof RepositoryIdentityLocator.Type

/** Projects with the same `canonicalKey` are checkouts of one repository. */
export const RepositoryIdentity = Schema.Struct({
  canonicalKey: TrimmedNonEmptyString,
  locator: RepositoryIdentityLocator,
  rootPath: Schema.optionalKey(TrimmedNonEmptyString),
  displayName: Schema.optionalKey(TrimmedNonEmptyString),
  provider: Schema.optionalKey(TrimmedNonEmptyString),
  owner: Schema.optionalKey(TrimmedNonEmptyString),
  name: Schema.optionalKey(TrimmedNonEmptyString)
})
export type RepositoryIdentity = typeof RepositoryIdentity.Type

// Identifiers are unique within one computer only, so records of several computers are keyed by these pairs.

export const ScopedProjectRef = Schema.Struct({ environmentId: EnvironmentId, projectId: ProjectId })
export type ScopedProjectRef = typeof ScopedProjectRef.Type

export const ScopedThreadRef = Schema.Struct({ environmentId: EnvironmentId, threadId: ThreadId })
export type ScopedThreadRef = typeof ScopedThreadRef.Type

export const ScopedThreadSessionRef = Schema.Struct({ environmentId: EnvironmentId, threadId: ThreadId })
export type ScopedThreadSessionRef = typeof ScopedThreadSessionRef.Type
