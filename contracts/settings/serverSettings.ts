import * as Duration from "effect/Duration"
import * as Schema from "effect/Schema"
import { SshDeviceHostConfigs } from "../devices/deviceHosts.ts"
import { EnvironmentMachineKind, ThreadEnvMode } from "../environment/environmentDescriptor.ts"
import { ProjectId } from "../identifiers.ts"
import { ProjectScript } from "../orchestration/projects.ts"
import { ModelSelection } from "../orchestration/turnInputs.ts"
import {
  DEFAULT_TEXT_GENERATION_MODEL,
  DEFAULT_TEXT_GENERATION_REASONING_EFFORT
} from "../providers/modelDefaults.ts"
import { ProviderInstanceConfigMap } from "../providers/providerInstances.ts"
import {
  DurationMillis,
  ForwardCompatibleNullable,
  TrimmedNonEmptyString,
  TrimmedString,
  withDefault
} from "../schema.ts"
import {
  BackgroundActivityProfile,
  BackgroundActivitySettings,
  DEFAULT_AUTOMATIC_GIT_FETCH_INTERVAL,
  DEFAULT_BACKGROUND_ACTIVITY_PROFILE,
  DEFAULT_PROVIDER_HEALTH_REFRESH_INTERVAL
} from "./backgroundActivitySettings.ts"
import { BuiltInDriverSettings } from "./providerInstanceSettings.ts"
import { UsageLimitSourceConfig, UsageLimitSourceId } from "./usageLimitSources.ts"

export const MIN_SIDEBAR_AUTO_SETTLE_AFTER_DAYS = 1
export const MAX_SIDEBAR_AUTO_SETTLE_AFTER_DAYS = 90

/** A number of days, which need not be whole. */
export const SidebarAutoSettleAfterDays = Schema.Finite.check(
  Schema.isBetween({
    minimum: MIN_SIDEBAR_AUTO_SETTLE_AFTER_DAYS,
    maximum: MAX_SIDEBAR_AUTO_SETTLE_AFTER_DAYS
  })
)
export type SidebarAutoSettleAfterDays = typeof SidebarAutoSettleAfterDays.Type

const ShortText = Schema.String.check(Schema.isMaxLength(64))

/** The id of a theme, or nothing. */
export const DefaultThemePreference = ShortText
export type DefaultThemePreference = typeof DefaultThemePreference.Type

export const SourceControlWritingStyleMode = Schema.Literals([
  "repo_conventions",
  "conventional_commits",
  "custom"
])
export type SourceControlWritingStyleMode = typeof SourceControlWritingStyleMode.Type

/** How commit messages and the texts of change requests are written. */
export const SourceControlWritingStyleSettings = Schema.Struct({
  mode: withDefault(SourceControlWritingStyleMode, "repo_conventions"),
  customInstructions: withDefault(TrimmedString, ""),
  followChangeRequestTemplates: withDefault(Schema.Boolean, true)
})
export type SourceControlWritingStyleSettings = typeof SourceControlWritingStyleSettings.Type

/** Where telemetry goes. Nothing is sent to an empty address. */
export const ObservabilitySettings = Schema.Struct({
  otlpTracesUrl: withDefault(TrimmedString, ""),
  otlpMetricsUrl: withDefault(TrimmedString, "")
})
export type ObservabilitySettings = typeof ObservabilitySettings.Type

const Cost = Schema.Finite.check(Schema.isGreaterThanOrEqualTo(0))

/** Replaces the built-in prices of one model. */
export const UsageModelPriceOverride = Schema.Struct({
  inputCostPerMillionTokens: Cost,
  outputCostPerMillionTokens: Cost,
  cacheReadCostPerMillionTokens: Schema.optionalKey(Cost),
  cacheWriteCostPerMillionTokens: Schema.optionalKey(Cost)
})
export type UsageModelPriceOverride = typeof UsageModelPriceOverride.Type

/** What one computer's server keeps for all its clients. An empty object is a whole document. */
export const ServerSettings = Schema.Struct({
  enableLegacyTokenStreaming: withDefault(Schema.Boolean, false),
  enableProviderUpdateChecks: withDefault(Schema.Boolean, true),
  continueThreadsAfterServerUpdate: withDefault(Schema.Boolean, false),
  enableAgentBrowserAccess: withDefault(Schema.Boolean, true),
  projectAgentBrowserAccessOverrides: withDefault(Schema.Record(ProjectId, Schema.Boolean), {}),
  defaultAutoPull: withDefault(Schema.Boolean, false),
  defaultProjectScripts: withDefault(Schema.Array(ProjectScript), []),
  projectScriptOverrides: withDefault(
    Schema.Record(ProjectId, Schema.NullOr(Schema.Array(ProjectScript))),
    {}
  ),
  projectAutoPullOverrides: withDefault(Schema.Record(ProjectId, Schema.Boolean), {}),
  defaultModelSelection: withDefault(Schema.NullOr(ModelSelection), null),
  enableAgentDeviceAccess: withDefault(Schema.Boolean, false),
  enableDeviceSupport: withDefault(Schema.Boolean, false),
  deviceOnboardingCompleted: withDefault(Schema.Boolean, false),
  deviceHosts: withDefault(SshDeviceHostConfigs, []),
  /** Null: threads settle only by hand. */
  sidebarAutoSettleAfterDays: withDefault(Schema.NullOr(SidebarAutoSettleAfterDays), 3),
  sidebarAutoSettleOnMerge: withDefault(Schema.Boolean, true),
  backgroundActivity: withDefault(BackgroundActivitySettings, {}),
  /** This and the next two repeat what `backgroundActivity` comes to, for older peers. */
  automaticGitFetchInterval: withDefault(
    DurationMillis,
    Duration.toMillis(DEFAULT_AUTOMATIC_GIT_FETCH_INTERVAL)
  ),
  providerHealthRefreshInterval: withDefault(
    DurationMillis,
    Duration.toMillis(DEFAULT_PROVIDER_HEALTH_REFRESH_INTERVAL)
  ),
  backgroundActivityProfile: withDefault(BackgroundActivityProfile, DEFAULT_BACKGROUND_ACTIVITY_PROFILE),
  defaultTheme: withDefault(DefaultThemePreference, ""),
  defaultThemeSetAt: withDefault(ShortText, ""),
  /** Null: the kind of machine that the computer reports. */
  environmentIcon: withDefault(ForwardCompatibleNullable(EnvironmentMachineKind), null),
  defaultThreadEnvMode: withDefault(ThreadEnvMode, "local"),
  newWorktreesStartFromOrigin: withDefault(Schema.Boolean, true),
  addProjectBaseDirectory: withDefault(TrimmedString, ""),
  textGenerationModelSelection: withDefault(ModelSelection, {
    instanceId: "codex",
    model: DEFAULT_TEXT_GENERATION_MODEL,
    options: [{ id: "reasoningEffort", value: DEFAULT_TEXT_GENERATION_REASONING_EFFORT }]
  }),
  sourceControlWritingStyle: withDefault(SourceControlWritingStyleSettings, {}),
  /** Null: the text generation model writes these texts too. */
  sourceControlWriterModelSelection: withDefault(Schema.NullOr(ModelSelection), null),
  providers: withDefault(BuiltInDriverSettings, {}),
  providerInstances: withDefault(ProviderInstanceConfigMap, {}),
  observability: withDefault(ObservabilitySettings, {}),
  usageLimitSources: withDefault(Schema.Record(UsageLimitSourceId, UsageLimitSourceConfig), {}),
  usagePriceOverrides: withDefault(Schema.Record(TrimmedNonEmptyString, UsageModelPriceOverride), {})
})
export type ServerSettings = typeof ServerSettings.Type
