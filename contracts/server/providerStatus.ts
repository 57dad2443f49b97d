import * as Schema from "effect/Schema"
import { ProviderDriverKind, ProviderInstanceId } from "../providers/providerInstances.ts"
import { ModelCapabilities } from "../providers/providerOptions.ts"
import { ServerProviderUsageLimits } from "../providers/providerUsage.ts"
import { ForwardCompatibleArray, IsoDateTime, TrimmedNonEmptyString, withDefault } from "../schema.ts"

export const ServerProviderState = Schema.Literals(["ready", "warning", "error", "disabled"])
export type ServerProviderState = typeof ServerProviderState.Type

export const ServerProviderAuthStatus = Schema.Literals(["authenticated", "unauthenticated", "unknown"])
export type ServerProviderAuthStatus = typeof ServerProviderAuthStatus.Type

export const ServerProviderAvailability = Schema.Literals(["available", "unavailable"])
export type ServerProviderAvailability = typeof ServerProviderAvailability.Type

export const ServerProviderVersionAdvisoryStatus = Schema.Literals(["unknown", "current", "behind_latest"])
export type ServerProviderVersionAdvisoryStatus = typeof ServerProviderVersionAdvisoryStatus.Type

export const ServerProviderUpdateStatus = Schema.Literals([
  "idle",
  "queued",
  "running",
  "succeeded",
  "failed",
  "unchanged"
])
export type ServerProviderUpdateStatus = typeof ServerProviderUpdateStatus.Type

export const ServerProviderAuth = Schema.Struct({
  status: ServerProviderAuthStatus,
  type: Schema.optionalKey(TrimmedNonEmptyString),
  label: Schema.optionalKey(TrimmedNonEmptyString),
  email: Schema.optionalKey(TrimmedNonEmptyString)
})
export type ServerProviderAuth = typeof ServerProviderAuth.Type

export const ServerProviderModel = Schema.Struct({
  slug: TrimmedNonEmptyString,
  name: TrimmedNonEmptyString,
  shortName: Schema.optionalKey(TrimmedNonEmptyString),
  subProvider: Schema.optionalKey(TrimmedNonEmptyString),
  /** Further names by which the model can be selected, in any letter case. */
  aliases: Schema.optionalKey(Schema.Array(TrimmedNonEmptyString)),
  badge: Schema.optionalKey(Schema.Literal("new")),
  isCustom: Schema.Boolean,
  isDefault: Schema.optionalKey(Schema.Boolean),
  isLegacy: Schema.optionalKey(Schema.Boolean),
  capabilities: Schema.NullOr(ModelCapabilities)
})
export type ServerProviderModel = typeof ServerProviderModel.Type

export const ServerProviderSlashCommandInput = Schema.Struct({ hint: TrimmedNonEmptyString })
export type ServerProviderSlashCommandInput = typeof ServerProviderSlashCommandInput.Type

export const ServerProviderSlashCommand = Schema.Struct({
  name: TrimmedNonEmptyString,
  description: Schema.optionalKey(TrimmedNonEmptyString),
  input: Schema.optionalKey(ServerProviderSlashCommandInput)
})
export type ServerProviderSlashCommand = typeof ServerProviderSlashCommand.Type

export const ServerProviderSkill = Schema.Struct({
  name: TrimmedNonEmptyString,
  description: Schema.optionalKey(TrimmedNonEmptyString),
  path: TrimmedNonEmptyString,
  scope: Schema.optionalKey(TrimmedNonEmptyString),
  enabled: Schema.Boolean,
  displayName: Schema.optionalKey(TrimmedNonEmptyString),
  shortDescription: Schema.optionalKey(TrimmedNonEmptyString),
  userInvocationOnly: Schema.optionalKey(Schema.Boolean),
  userInvocable: Schema.optionalKey(Schema.Boolean)
})
export type ServerProviderSkill = typeof ServerProviderSkill.Type

/** What a provider offers in one directory. Stands in place of the provider's own lists there. */
export const ServerProviderWorkspaceSnapshot = Schema.Struct({
  cwd: TrimmedNonEmptyString,
  checkedAt: IsoDateTime,
  slashCommands: Schema.Array(ServerProviderSlashCommand),
  skills: Schema.Array(ServerProviderSkill)
})
export type ServerProviderWorkspaceSnapshot = typeof ServerProviderWorkspaceSnapshot.Type

export const ServerProviderContinuation = Schema.Struct({ groupKey: TrimmedNonEmptyString })
export type ServerProviderContinuation = typeof ServerProviderContinuation.Type

export const ServerProviderVersionAdvisory = Schema.Struct({
  status: ServerProviderVersionAdvisoryStatus,
  currentVersion: Schema.NullOr(TrimmedNonEmptyString),
  latestVersion: Schema.NullOr(TrimmedNonEmptyString),
  updateCommand: Schema.NullOr(TrimmedNonEmptyString),
  canUpdate: withDefault(Schema.Boolean, false),
  checkedAt: Schema.NullOr(IsoDateTime),
  message: Schema.NullOr(TrimmedNonEmptyString)
})
export type ServerProviderVersionAdvisory = typeof ServerProviderVersionAdvisory.Type

/** How the update of a provider's program goes. */
export const ServerProviderUpdateState = Schema.Struct({
  status: ServerProviderUpdateStatus,
  startedAt: Schema.NullOr(IsoDateTime),
  finishedAt: Schema.NullOr(IsoDateTime),
  message: Schema.NullOr(TrimmedNonEmptyString),
  output: Schema.NullOr(Schema.String.check(Schema.isMaxLength(10_000)))
})
export type ServerProviderUpdateState = typeof ServerProviderUpdateState.Type

/** One provider instance, as the computer finds it. */
export const ServerProvider = Schema.Struct({
  instanceId: ProviderInstanceId,
  driver: ProviderDriverKind,
  displayName: Schema.optionalKey(TrimmedNonEmptyString),
  accentColor: Schema.optionalKey(TrimmedNonEmptyString),
  badgeLabel: Schema.optionalKey(TrimmedNonEmptyString),
  continuation: Schema.optionalKey(ServerProviderContinuation),
  /** If this is false, turns of the provider stay in the default interaction mode. */
  showInteractionModeToggle: Schema.optionalKey(Schema.Boolean),
  reportsContextWindow: Schema.optionalKey(Schema.Boolean),
  requiresNewThreadForModelChange: Schema.optionalKey(Schema.Boolean),
  supportsConversationRollback: Schema.optionalKey(Schema.Boolean),
  supportsTextGeneration: Schema.optionalKey(Schema.Boolean),
  /** What a client may start for the user. */
  setup: Schema.optionalKey(Schema.Struct({ canAuthenticate: Schema.Boolean, canInstall: Schema.Boolean })),
  enabled: Schema.Boolean,
  installed: Schema.Boolean,
  version: Schema.NullOr(TrimmedNonEmptyString),
  status: ServerProviderState,
  auth: ServerProviderAuth,
  checkedAt: IsoDateTime,
  message: Schema.optionalKey(TrimmedNonEmptyString),
  availability: Schema.optionalKey(ServerProviderAvailability),
  unavailableReason: Schema.optionalKey(TrimmedNonEmptyString),
  models: Schema.Array(ServerProviderModel),
  slashCommands: withDefault(Schema.Array(ServerProviderSlashCommand), []),
  skills: withDefault(Schema.Array(ServerProviderSkill), []),
  workspaceSnapshots: Schema.optionalKey(Schema.Array(ServerProviderWorkspaceSnapshot)),
  usageLimits: Schema.optionalKey(ServerProviderUsageLimits),
  versionAdvisory: Schema.optionalKey(ServerProviderVersionAdvisory),
  updateState: Schema.optionalKey(ServerProviderUpdateState)
})
export type ServerProvider = typeof ServerProvider.Type

/** A provider that this program cannot read is left out, and the others stay. */
export const ServerProviders = ForwardCompatibleArray(ServerProvider)
export type ServerProviders = typeof ServerProviders.Type

/** A provider that does not say is available. */
export const isProviderAvailable = (provider: Pick<ServerProvider, "availability">): boolean =>
  provider.availability !== "unavailable"
