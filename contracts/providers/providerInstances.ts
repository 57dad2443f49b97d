import * as Schema from "effect/Schema"
import { TrimmedNonEmptyString, withDefault } from "../schema.ts"

const Slug = TrimmedNonEmptyString.check(Schema.isMaxLength(64), Schema.isPattern(/^[a-zA-Z][a-zA-Z0-9_-]*$/))

/** The adapter for one outside agent, such as "codex". */
export const ProviderDriverKind = Slug.pipe(Schema.brand("ProviderDriverKind"))
export type ProviderDriverKind = typeof ProviderDriverKind.Type

/** One configured use of a driver on a computer. */
export const ProviderInstanceId = Slug.pipe(Schema.brand("ProviderInstanceId"))
export type ProviderInstanceId = typeof ProviderInstanceId.Type

/** Whether a text is a driver kind just as it is: white space around it is not trimmed first. */
export const isProviderDriverKind = Schema.is(ProviderDriverKind)

/** A driver's default instance has the driver's name as its id, such as "codex". */
export const defaultInstanceIdForDriver = (driver: ProviderDriverKind): ProviderInstanceId =>
  ProviderInstanceId.make(driver)

export const ProviderInstanceRef = Schema.Struct({
  instanceId: ProviderInstanceId,
  driver: ProviderDriverKind
})
export type ProviderInstanceRef = typeof ProviderInstanceRef.Type

export const ProviderInstanceEnvironmentVariableName = TrimmedNonEmptyString.check(
  Schema.isMaxLength(128),
  Schema.isPattern(/^[a-zA-Z_][a-zA-Z0-9_]*$/)
)
export type ProviderInstanceEnvironmentVariableName = typeof ProviderInstanceEnvironmentVariableName.Type

/** An environment variable of the agent's process. */
export const ProviderInstanceEnvironmentVariable = Schema.Struct({
  name: ProviderInstanceEnvironmentVariableName,
  value: withDefault(Schema.String, ""),
  /** The value is a secret: never shown, logged or stored in the clear. */
  sensitive: withDefault(Schema.Boolean, false),
  /** The variable is set, but its value was withheld: `value` says nothing about it. */
  valueRedacted: Schema.optionalKey(Schema.Boolean)
})
export type ProviderInstanceEnvironmentVariable = typeof ProviderInstanceEnvironmentVariable.Type

/** The variables are set in the order given. A name may occur more than once. */
export const ProviderInstanceEnvironment = Schema.Array(ProviderInstanceEnvironmentVariable)
export type ProviderInstanceEnvironment = typeof ProviderInstanceEnvironment.Type

export const ProviderInstanceConfig = Schema.Struct({
  driver: ProviderDriverKind,
  displayName: Schema.optionalKey(TrimmedNonEmptyString),
  accentColor: Schema.optionalKey(TrimmedNonEmptyString),
  environment: Schema.optionalKey(ProviderInstanceEnvironment),
  enabled: Schema.optionalKey(Schema.Boolean),
  /** The driver's own settings, whose form belongs to the driver. */
  config: Schema.optionalKey(Schema.Unknown)
})
export type ProviderInstanceConfig = typeof ProviderInstanceConfig.Type

export const ProviderInstanceConfigMap = Schema.Record(ProviderInstanceId, ProviderInstanceConfig)
export type ProviderInstanceConfigMap = typeof ProviderInstanceConfigMap.Type
