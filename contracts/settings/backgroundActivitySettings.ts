import * as Duration from "effect/Duration"
import * as Schema from "effect/Schema"
import { DurationMillis, withDefault } from "../schema.ts"

export const DEFAULT_AUTOMATIC_GIT_FETCH_INTERVAL = Duration.seconds(30)
export const DEFAULT_PROVIDER_HEALTH_REFRESH_INTERVAL = Duration.minutes(5)

export const BackgroundActivityProfile = Schema.Literals(["balanced", "performance", "battery-saver"])
export type BackgroundActivityProfile = typeof BackgroundActivityProfile.Type
export const DEFAULT_BACKGROUND_ACTIVITY_PROFILE: BackgroundActivityProfile = "balanced"

export const BackgroundActivityProfileSelection = Schema.Literals([
  "balanced",
  "performance",
  "battery-saver",
  "custom"
])
export type BackgroundActivityProfileSelection = typeof BackgroundActivityProfileSelection.Type

/** What a custom profile changes of its base. An absent key keeps the base's value. */
export const BackgroundActivityOverrides = Schema.Struct({
  automaticGitFetchInterval: Schema.optionalKey(DurationMillis),
  providerHealthRefreshInterval: Schema.optionalKey(DurationMillis),
  hostPowerMonitorActiveInterval: Schema.optionalKey(DurationMillis),
  hostPowerMonitorIdleInterval: Schema.optionalKey(DurationMillis),
  /** A client that has not reported for this long counts as idle. */
  idleClientTtl: Schema.optionalKey(DurationMillis),
  pauseWhenHostLocked: Schema.optionalKey(Schema.Boolean),
  pauseWhenHostLowPower: Schema.optionalKey(Schema.Boolean),
  pauseWhenClientLowPower: Schema.optionalKey(Schema.Boolean),
  pauseWhenOnBattery: Schema.optionalKey(Schema.Boolean)
})
export type BackgroundActivityOverrides = typeof BackgroundActivityOverrides.Type

export const BackgroundActivitySettings = Schema.Struct({
  schemaVersion: withDefault(Schema.Literal(1), 1),
  profile: withDefault(BackgroundActivityProfileSelection, DEFAULT_BACKGROUND_ACTIVITY_PROFILE),
  /** The profile that "custom" starts from. Absent: the default profile. */
  baseProfile: Schema.optionalKey(BackgroundActivityProfile),
  /** Used only while the profile is "custom". */
  overrides: withDefault(BackgroundActivityOverrides, {})
})
export type BackgroundActivitySettings = typeof BackgroundActivitySettings.Type
