import * as Schema from "effect/Schema"
import { ServerAuthDescriptor } from "../environment/authorization.ts"
import {
  EnvironmentMachineKind,
  ExecutionEnvironmentDescriptor
} from "../environment/environmentDescriptor.ts"
import { UsageLimitSourceSnapshots } from "../providers/providerUsage.ts"
import { ForwardCompatibleArray, TrimmedNonEmptyString } from "../schema.ts"
import {
  KeybindingCommand,
  KeybindingValue,
  KeybindingWhen,
  ResolvedKeybindingsConfig
} from "../settings/keybindings.ts"
import { ServerSettings } from "../settings/serverSettings.ts"
import { EditorId, FileManagerRevealKind, RemoteOpenTarget } from "../workspace/editors.ts"
import { EnvironmentTheme } from "./environmentThemes.ts"
import { ServerProviders } from "./providerStatus.ts"

/** What is wrong with the keybindings file. */
export const ServerConfigIssue = Schema.Union([
  Schema.Struct({
    kind: Schema.Literal("keybindings.malformed-config"),
    message: TrimmedNonEmptyString
  }),
  Schema.Struct({
    kind: Schema.Literal("keybindings.invalid-entry"),
    message: TrimmedNonEmptyString,
    /** The place of the entry in the file. */
    index: Schema.Number
  })
])
export type ServerConfigIssue = typeof ServerConfigIssue.Type

const ServerConfigIssues = ForwardCompatibleArray(ServerConfigIssue)

export const ServerObservability = Schema.Struct({
  logsDirectoryPath: TrimmedNonEmptyString,
  localTracingEnabled: Schema.Boolean,
  otlpTracesUrl: Schema.optionalKey(TrimmedNonEmptyString),
  otlpTracesEnabled: Schema.Boolean,
  otlpMetricsUrl: Schema.optionalKey(TrimmedNonEmptyString),
  otlpMetricsEnabled: Schema.Boolean
})
export type ServerObservability = typeof ServerObservability.Type

/** What a computer tells each client about itself. A connection is ready once the first one has arrived. */
export const ServerConfig = Schema.Struct({
  environment: ExecutionEnvironmentDescriptor,
  auth: ServerAuthDescriptor,
  cwd: TrimmedNonEmptyString,
  keybindingsConfigPath: TrimmedNonEmptyString,
  keybindings: ResolvedKeybindingsConfig,
  issues: ServerConfigIssues,
  providers: ServerProviders,
  availableEditors: ForwardCompatibleArray(EditorId),
  remoteOpenTargets: Schema.optionalKey(ForwardCompatibleArray(RemoteOpenTarget)),
  observability: ServerObservability,
  settings: ServerSettings,
  /** Where this is true, a resumed shell subscription can ask for a mark at the end of what it missed. */
  shellResumeCompletionMarker: Schema.optionalKey(Schema.Boolean),
  shellRevealInFileManager: Schema.optionalKey(Schema.Boolean),
  shellRevealInFileManagerKind: Schema.optionalKey(FileManagerRevealKind),
  threadResumeCompletionMarker: Schema.optionalKey(Schema.Boolean),
  threadSnapshotPagination: Schema.optionalKey(Schema.Boolean),
  environmentThemes: Schema.optionalKey(Schema.Array(EnvironmentTheme)),
  usageLimitSources: Schema.optionalKey(UsageLimitSourceSnapshots)
})
export type ServerConfig = typeof ServerConfig.Type

/** The icon the user chose for the computer, else the machine it says it is. */
export const resolveEnvironmentMachineKind = (
  config: Pick<ServerConfig, "environment" | "settings"> | null | undefined
): EnvironmentMachineKind =>
  config?.settings.environmentIcon ?? config?.environment.platform.machine ?? "server"

const keybinding = {
  key: KeybindingValue,
  command: KeybindingCommand,
  when: Schema.optionalKey(KeybindingWhen)
}

export const ServerUpsertKeybindingInput = Schema.Struct({
  ...keybinding,
  /** The binding whose place the new one takes. */
  replace: Schema.optionalKey(Schema.Struct(keybinding))
})
export type ServerUpsertKeybindingInput = typeof ServerUpsertKeybindingInput.Type

export const ServerRemoveKeybindingInput = Schema.Struct(keybinding)
export type ServerRemoveKeybindingInput = typeof ServerRemoveKeybindingInput.Type

export const ServerUpsertKeybindingResult = Schema.Struct({
  keybindings: ResolvedKeybindingsConfig,
  issues: ServerConfigIssues
})
export type ServerUpsertKeybindingResult = typeof ServerUpsertKeybindingResult.Type

export const ServerRemoveKeybindingResult = ServerUpsertKeybindingResult
export type ServerRemoveKeybindingResult = typeof ServerRemoveKeybindingResult.Type

export const ServerConfigKeybindingsUpdatedPayload = ServerUpsertKeybindingResult
export type ServerConfigKeybindingsUpdatedPayload = typeof ServerConfigKeybindingsUpdatedPayload.Type

export const ServerConfigProviderStatusesPayload = Schema.Struct({ providers: ServerProviders })
export type ServerConfigProviderStatusesPayload = typeof ServerConfigProviderStatusesPayload.Type

export const ServerConfigSettingsUpdatedPayload = Schema.Struct({ settings: ServerSettings })
export type ServerConfigSettingsUpdatedPayload = typeof ServerConfigSettingsUpdatedPayload.Type

export const ServerConfigEnvironmentThemesUpdatedPayload = Schema.Struct({
  themes: Schema.Array(EnvironmentTheme)
})
export type ServerConfigEnvironmentThemesUpdatedPayload =
  typeof ServerConfigEnvironmentThemesUpdatedPayload.Type

export const ServerConfigUsageLimitSourcesUpdatedPayload = Schema.Struct({
  sources: UsageLimitSourceSnapshots
})
export type ServerConfigUsageLimitSourcesUpdatedPayload =
  typeof ServerConfigUsageLimitSourcesUpdatedPayload.Type

export const ServerConfigUpdatedPayload = Schema.Struct({
  issues: ServerConfigIssues,
  providers: ServerProviders,
  settings: Schema.optionalKey(ServerSettings)
})
export type ServerConfigUpdatedPayload = typeof ServerConfigUpdatedPayload.Type

const updateEvent = <const Type extends string, Payload extends Schema.Constraint>(
  type: Type,
  payload: Payload
) => Schema.Struct({ version: Schema.Literal(1), type: Schema.Literal(type), payload })

export const ServerConfigStreamSnapshotEvent = Schema.Struct({
  version: Schema.Literal(1),
  type: Schema.Literal("snapshot"),
  config: ServerConfig
})
export type ServerConfigStreamSnapshotEvent = typeof ServerConfigStreamSnapshotEvent.Type

export const ServerConfigStreamKeybindingsUpdatedEvent = updateEvent(
  "keybindingsUpdated",
  ServerConfigKeybindingsUpdatedPayload
)
export type ServerConfigStreamKeybindingsUpdatedEvent = typeof ServerConfigStreamKeybindingsUpdatedEvent.Type

export const ServerConfigStreamProviderStatusesEvent = updateEvent(
  "providerStatuses",
  ServerConfigProviderStatusesPayload
)
export type ServerConfigStreamProviderStatusesEvent = typeof ServerConfigStreamProviderStatusesEvent.Type

export const ServerConfigStreamSettingsUpdatedEvent = updateEvent(
  "settingsUpdated",
  ServerConfigSettingsUpdatedPayload
)
export type ServerConfigStreamSettingsUpdatedEvent = typeof ServerConfigStreamSettingsUpdatedEvent.Type

export const ServerConfigStreamEnvironmentThemesUpdatedEvent = updateEvent(
  "environmentThemesUpdated",
  ServerConfigEnvironmentThemesUpdatedPayload
)
export type ServerConfigStreamEnvironmentThemesUpdatedEvent =
  typeof ServerConfigStreamEnvironmentThemesUpdatedEvent.Type

export const ServerConfigStreamUsageLimitSourcesUpdatedEvent = updateEvent(
  "usageLimitSourcesUpdated",
  ServerConfigUsageLimitSourcesUpdatedPayload
)
export type ServerConfigStreamUsageLimitSourcesUpdatedEvent =
  typeof ServerConfigStreamUsageLimitSourcesUpdatedEvent.Type

/** The stream begins with a snapshot. Each later event replaces a whole section of what the reader holds. */
export const ServerConfigStreamEvent = Schema.Union([
  ServerConfigStreamSnapshotEvent,
  ServerConfigStreamKeybindingsUpdatedEvent,
  ServerConfigStreamProviderStatusesEvent,
  ServerConfigStreamSettingsUpdatedEvent,
  ServerConfigStreamEnvironmentThemesUpdatedEvent,
  ServerConfigStreamUsageLimitSourcesUpdatedEvent
])
export type ServerConfigStreamEvent = typeof ServerConfigStreamEvent.Type
