import * as RpcGroup from "effect/rpc/RpcGroup"
import * as Schema from "effect/Schema"
import { ProviderInstanceId } from "../providers/providerInstances.ts"
import { ProviderSetupError } from "../providers/providerSetup.ts"
import { declareRequest, declareStream, EmptyRecord } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import { TrimmedNonEmptyString } from "../schema.ts"
import { KeybindingsConfigError } from "../settings/keybindings.ts"
import { ServerSettings } from "../settings/serverSettings.ts"
import { ServerSettingsError, ServerSettingsPatch } from "../settings/settingsPatches.ts"
import {
  ServerProcessDiagnosticsResult,
  ServerProcessResourceHistoryInput,
  ServerProcessResourceHistoryResult,
  ServerSignalProcessInput,
  ServerSignalProcessResult
} from "./processDiagnostics.ts"
import {
  HostResourcesSnapshot,
  ResourceTelemetryHistory,
  ResourceTelemetryHistoryInput,
  ResourceTelemetryRetryResult,
  ResourceTelemetrySnapshot
} from "./resourceTelemetry.ts"
import {
  ServerConfig,
  ServerConfigStreamEvent,
  ServerRemoveKeybindingInput,
  ServerRemoveKeybindingResult,
  ServerUpsertKeybindingInput,
  ServerUpsertKeybindingResult
} from "./serverConfig.ts"
import { ServerLifecycleStreamEvent } from "./serverLifecycle.ts"
import { ServerTraceDiagnosticsResult } from "./traceDiagnostics.ts"
import {
  DesktopUpdateCommitInput,
  ServerProviderUpdatedPayload,
  ServerProviderUpdateError,
  ServerProviderUpdateInput,
  ServerSelfUpdateError,
  ServerSelfUpdateInput,
  ServerSelfUpdateProgressEvent,
  ServerSelfUpdateResult
} from "./updates.ts"
import { UsagePricing, UsageReadError, UsageSummary, UsageSummaryInput } from "./usageSummary.ts"

/** Each flag asks for events that older clients can't read. Send true, or leave the flag out. */
export const WsSubscribeServerConfigRpc = declareStream(WS_METHODS.subscribeServerConfig, {
  payload: Schema.Struct({
    environmentThemes: Schema.optionalKey(Schema.Boolean),
    usageLimitSources: Schema.optionalKey(Schema.Boolean),
    usageLimitsCommand: Schema.optionalKey(Schema.Boolean)
  }),
  success: ServerConfigStreamEvent,
  errors: [KeybindingsConfigError, ServerSettingsError]
})

/** The server's configuration, settings and updates. */
export const ServerRpcs = RpcGroup.make(
  declareRequest(WS_METHODS.serverProbe, { success: EmptyRecord }),
  declareRequest(WS_METHODS.serverGetConfig, {
    success: ServerConfig,
    errors: [KeybindingsConfigError, ServerSettingsError]
  }),
  WsSubscribeServerConfigRpc,
  declareStream(WS_METHODS.subscribeServerLifecycle, { success: ServerLifecycleStreamEvent }),
  declareRequest(WS_METHODS.serverGetSettings, { success: ServerSettings, errors: [ServerSettingsError] }),
  declareRequest(WS_METHODS.serverUpdateSettings, {
    payload: Schema.Struct({ patch: ServerSettingsPatch }),
    success: ServerSettings,
    errors: [ServerSettingsError]
  }),
  declareRequest(WS_METHODS.serverUpsertKeybinding, {
    payload: ServerUpsertKeybindingInput,
    success: ServerUpsertKeybindingResult,
    errors: [KeybindingsConfigError]
  }),
  declareRequest(WS_METHODS.serverRemoveKeybinding, {
    payload: ServerRemoveKeybindingInput,
    success: ServerRemoveKeybindingResult,
    errors: [KeybindingsConfigError]
  }),
  declareRequest(WS_METHODS.serverRefreshProviders, {
    payload: Schema.Struct({
      instanceId: Schema.optionalKey(ProviderInstanceId),
      /** The answer also covers what the providers offer in this directory. */
      cwd: Schema.optionalKey(TrimmedNonEmptyString),
      refreshModels: Schema.optionalKey(Schema.Boolean)
    }),
    success: ServerProviderUpdatedPayload,
    errors: [ProviderSetupError]
  }),
  declareRequest(WS_METHODS.serverUpdateProvider, {
    payload: ServerProviderUpdateInput,
    success: ServerProviderUpdatedPayload,
    errors: [ServerProviderUpdateError]
  }),
  declareRequest(WS_METHODS.serverUpdateServer, {
    payload: ServerSelfUpdateInput,
    success: ServerSelfUpdateResult,
    errors: [ServerSelfUpdateError]
  }),
  declareStream(WS_METHODS.serverUpdateServerWithProgress, {
    payload: ServerSelfUpdateInput,
    success: ServerSelfUpdateProgressEvent,
    errors: [ServerSelfUpdateError]
  }),
  declareRequest(WS_METHODS.serverCommitDesktopUpdate, {
    payload: DesktopUpdateCommitInput,
    success: ServerSelfUpdateResult,
    errors: [ServerSelfUpdateError]
  })
)

/** What the server and its agents use up, and what went wrong in it. */
export const ServerDiagnosticsRpcs = RpcGroup.make(
  declareRequest(WS_METHODS.serverGetTraceDiagnostics, { success: ServerTraceDiagnosticsResult }),
  declareRequest(WS_METHODS.serverGetProcessDiagnostics, { success: ServerProcessDiagnosticsResult }),
  declareRequest(WS_METHODS.serverGetProcessResourceHistory, {
    payload: ServerProcessResourceHistoryInput,
    success: ServerProcessResourceHistoryResult
  }),
  declareRequest(WS_METHODS.serverSignalProcess, {
    payload: ServerSignalProcessInput,
    success: ServerSignalProcessResult
  }),
  declareRequest(WS_METHODS.serverGetHostResources, { success: HostResourcesSnapshot }),
  declareStream(WS_METHODS.subscribeResourceTelemetry, { success: ResourceTelemetrySnapshot }),
  declareRequest(WS_METHODS.serverGetResourceTelemetryHistory, {
    payload: ResourceTelemetryHistoryInput,
    success: ResourceTelemetryHistory
  }),
  declareRequest(WS_METHODS.serverRetryResourceTelemetry, { success: ResourceTelemetryRetryResult }),
  declareRequest(WS_METHODS.serverGetUsageSummary, {
    payload: UsageSummaryInput,
    success: UsageSummary,
    errors: [UsageReadError]
  }),
  declareRequest(WS_METHODS.serverRefreshUsageRates, { success: UsagePricing })
)
