import * as Schema from "effect/Schema"
import * as Struct from "effect/Struct"
import { EnvironmentMachineKind } from "../environment/environmentDescriptor.ts"
import { ProjectId } from "../identifiers.ts"
import { ProviderInstanceId } from "../providers/providerInstances.ts"
import { CustomModelSetting, ProviderOptionSelections } from "../providers/providerOptions.ts"
import { OpaqueFailure, TrimmedNonEmptyString, TrimmedString } from "../schema.ts"
import { BackgroundActivitySettings } from "./backgroundActivitySettings.ts"
import { ClientSettingsSchema, QuitConfirmationMode } from "./clientSettings.ts"
import { AntigravityAuthMethod, AutoCompactWindow } from "./providerInstanceSettings.ts"
import {
  ObservabilitySettings,
  ServerSettings,
  SourceControlWritingStyleSettings,
  UsageModelPriceOverride
} from "./serverSettings.ts"
import { UsageLimitSourceConfig, UsageLimitSourceId } from "./usageLimitSources.ts"

type Defaulted = Readonly<Record<string, { readonly to: Schema.Constraint }>>

/** The fields of a document without their defaults: an absent key leaves what is stored. */
const changesOf = <Fields extends Defaulted>(fields: Fields) =>
  Object.fromEntries(Object.entries(fields).map(([key, field]) => [key, Schema.optionalKey(field.to)])) as {
    readonly [Key in keyof Fields]: Schema.optionalKey<Fields[Key]["to"]>
  }

const flag = Schema.optionalKey(Schema.Boolean)
const text = Schema.optionalKey(TrimmedString)
const customModels = Schema.optionalKey(Schema.Array(CustomModelSetting))

/** In a patch, an empty path stays empty, and is not replaced by the driver's command. */
const DriverSettingsPatch = Schema.Struct({
  codex: Schema.optionalKey(
    Schema.Struct({
      enabled: flag,
      binaryPath: text,
      homePath: text,
      shadowHomePath: text,
      launchArgs: text,
      customModels
    })
  ),
  claudeAgent: Schema.optionalKey(
    Schema.Struct({
      enabled: flag,
      binaryPath: text,
      homePath: text,
      customModels,
      launchArgs: text,
      autoCompactWindow: Schema.optionalKey(AutoCompactWindow)
    })
  ),
  cursor: Schema.optionalKey(
    Schema.Struct({ enabled: flag, binaryPath: text, apiEndpoint: text, customModels })
  ),
  grok: Schema.optionalKey(Schema.Struct({ enabled: flag, binaryPath: text, customModels })),
  opencode: Schema.optionalKey(
    Schema.Struct({ enabled: flag, binaryPath: text, serverUrl: text, serverPassword: text, customModels })
  ),
  antigravity: Schema.optionalKey(
    Schema.Struct({
      enabled: flag,
      authMethod: Schema.optionalKey(AntigravityAuthMethod),
      apiKey: text,
      gcpProject: text,
      gcpLocation: text,
      binaryPath: text,
      customModels
    })
  )
})

/** In a map of overrides, null removes the entry. */
const overrides = <Key extends Schema.Record.Key, Value extends Schema.Constraint>(key: Key, value: Value) =>
  Schema.optionalKey(Schema.Record(key, Schema.NullOr(value)))

/** A change to a computer's settings. The computer's theme is not changed this way. */
export const ServerSettingsPatch = Schema.Struct({
  ...changesOf(Struct.omit(ServerSettings.fields, ["defaultTheme", "defaultThemeSetAt"])),
  projectAgentBrowserAccessOverrides: overrides(ProjectId, Schema.Boolean),
  projectAutoPullOverrides: overrides(ProjectId, Schema.Boolean),
  backgroundActivity: Schema.optionalKey(
    Schema.Struct({
      ...changesOf(Struct.omit(BackgroundActivitySettings.fields, ["baseProfile"])),
      baseProfile: BackgroundActivitySettings.fields.baseProfile
    })
  ),
  /** A kind of machine that this program does not know fails here, where the document reads it as null. */
  environmentIcon: Schema.optionalKey(Schema.NullOr(EnvironmentMachineKind)),
  textGenerationModelSelection: Schema.optionalKey(
    Schema.Struct({
      instanceId: Schema.optionalKey(ProviderInstanceId),
      model: Schema.optionalKey(TrimmedNonEmptyString),
      options: Schema.optionalKey(ProviderOptionSelections)
    })
  ),
  sourceControlWritingStyle: Schema.optionalKey(
    Schema.Struct(changesOf(SourceControlWritingStyleSettings.fields))
  ),
  observability: Schema.optionalKey(Schema.Struct(changesOf(ObservabilitySettings.fields))),
  providers: Schema.optionalKey(DriverSettingsPatch),
  usageLimitSources: overrides(UsageLimitSourceId, UsageLimitSourceConfig),
  usagePriceOverrides: overrides(TrimmedNonEmptyString, UsageModelPriceOverride)
})
export type ServerSettingsPatch = typeof ServerSettingsPatch.Type

/** A change to a client's own settings. */
export const ClientSettingsPatch = Schema.Struct({
  ...changesOf(Struct.omit(ClientSettingsSchema.fields, ["dismissedProviderUpdateNotificationKeys"])),
  confirmQuit: Schema.optionalKey(QuitConfirmationMode)
})
export type ClientSettingsPatch = typeof ClientSettingsPatch.Type

/** The step that failed. */
export const ServerSettingsOperation = Schema.Literals([
  "normalize",
  "check-exists",
  "read-file",
  "read-provider-history",
  "read-secret",
  "remove-secret",
  "remove-stale-secret",
  "write-secret",
  "write-file",
  "prepare-directory"
])
export type ServerSettingsOperation = typeof ServerSettingsOperation.Type

export class ServerSettingsError extends Schema.TaggedError<ServerSettingsError>()("ServerSettingsError", {
  settingsPath: Schema.String,
  operation: ServerSettingsOperation,
  providerInstanceId: Schema.optionalKey(Schema.String),
  environmentVariable: Schema.optionalKey(Schema.String),
  cause: OpaqueFailure
}) {
  override get message(): string {
    const provider = this.providerInstanceId === undefined ? "" : ` for provider ${this.providerInstanceId}`
    const variable =
      this.environmentVariable === undefined ? "" : ` and environment variable ${this.environmentVariable}`
    return `Server settings ${this.operation} failed${provider}${variable} at ${this.settingsPath}.`
  }
}
