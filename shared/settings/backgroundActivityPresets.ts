import {
  BackgroundActivityOverrides,
  type BackgroundActivityProfile,
  type BackgroundActivityProfileSelection,
  type BackgroundActivitySettings,
  DEFAULT_AUTOMATIC_GIT_FETCH_INTERVAL,
  DEFAULT_BACKGROUND_ACTIVITY_PROFILE,
  DEFAULT_PROVIDER_HEALTH_REFRESH_INTERVAL
} from "@quarnix/contracts/settings/backgroundActivitySettings"
import type { ServerSettings } from "@quarnix/contracts/settings/serverSettings"
import * as Duration from "effect/Duration"
import * as Equal from "effect/Equal"
import * as Struct from "effect/Struct"

// How busy a computer's background work may be: one of three profiles, or one of them with changes.

/** Every value, with the profile that it starts from. */
type ResolvedBackgroundActivitySettings = Required<BackgroundActivityOverrides> & {
  readonly profile: BackgroundActivityProfile
}

const BACKGROUND_ACTIVITY_PRESETS: Readonly<
  Record<BackgroundActivityProfile, ResolvedBackgroundActivitySettings>
> = {
  balanced: {
    profile: "balanced",
    automaticGitFetchInterval: DEFAULT_AUTOMATIC_GIT_FETCH_INTERVAL,
    providerHealthRefreshInterval: DEFAULT_PROVIDER_HEALTH_REFRESH_INTERVAL,
    hostPowerMonitorActiveInterval: Duration.seconds(30),
    hostPowerMonitorIdleInterval: Duration.minutes(5),
    idleClientTtl: Duration.seconds(45),
    pauseWhenHostLocked: true,
    pauseWhenHostLowPower: true,
    pauseWhenClientLowPower: true,
    pauseWhenOnBattery: false
  },
  performance: {
    profile: "performance",
    automaticGitFetchInterval: Duration.seconds(15),
    providerHealthRefreshInterval: Duration.minutes(1),
    hostPowerMonitorActiveInterval: Duration.seconds(30),
    hostPowerMonitorIdleInterval: Duration.minutes(2),
    idleClientTtl: Duration.seconds(45),
    pauseWhenHostLocked: true,
    pauseWhenHostLowPower: false,
    pauseWhenClientLowPower: false,
    pauseWhenOnBattery: false
  },
  "battery-saver": {
    profile: "battery-saver",
    automaticGitFetchInterval: Duration.zero,
    providerHealthRefreshInterval: Duration.minutes(15),
    hostPowerMonitorActiveInterval: Duration.minutes(1),
    hostPowerMonitorIdleInterval: Duration.minutes(10),
    idleClientTtl: Duration.seconds(45),
    pauseWhenHostLocked: true,
    pauseWhenHostLowPower: true,
    pauseWhenClientLowPower: true,
    pauseWhenOnBattery: true
  }
}

const PROFILES = Struct.keys(BACKGROUND_ACTIVITY_PRESETS)
const FIELDS = Struct.keys(BackgroundActivityOverrides.fields)

/** A profile with changes has no preset of its own. */
export const getBackgroundActivityPresetSettings = (
  profile: BackgroundActivityProfileSelection
): ResolvedBackgroundActivitySettings | undefined =>
  profile === "custom" ? undefined : BACKGROUND_ACTIVITY_PRESETS[profile]

export const getBackgroundActivityBaseProfile = ({
  baseProfile = DEFAULT_BACKGROUND_ACTIVITY_PROFILE,
  profile
}: BackgroundActivitySettings): BackgroundActivityProfile => (profile === "custom" ? baseProfile : profile)

export const resolveBackgroundActivitySettings = (
  settings: BackgroundActivitySettings
): ResolvedBackgroundActivitySettings => {
  const preset = BACKGROUND_ACTIVITY_PRESETS[getBackgroundActivityBaseProfile(settings)]
  return settings.profile === "custom" ? { ...preset, ...settings.overrides } : preset
}

const differences = (
  resolved: ResolvedBackgroundActivitySettings,
  profile: BackgroundActivityProfile
): BackgroundActivityOverrides => {
  const preset = BACKGROUND_ACTIVITY_PRESETS[profile]
  return Struct.pick(
    resolved,
    FIELDS.filter((field) => !Equal.equals(resolved[field], preset[field]))
  )
}

/**
 * The form in which settings are stored: just the name of a profile if one has exactly these values, or else a base
 * profile and what differs from it.
 */
const inNormalForm = (resolved: ResolvedBackgroundActivitySettings): BackgroundActivitySettings => {
  const { profile: baseProfile } = resolved
  const fitting = [baseProfile, ...PROFILES].find(
    (profile) => Object.keys(differences(resolved, profile)).length === 0
  )
  return fitting === undefined
    ? { schemaVersion: 1, profile: "custom", baseProfile, overrides: differences(resolved, baseProfile) }
    : { schemaVersion: 1, profile: fitting, overrides: {} }
}

export const normalizeBackgroundActivitySettings = (
  settings: BackgroundActivitySettings
): BackgroundActivitySettings => inNormalForm(resolveBackgroundActivitySettings(settings))

const isUntouched = ({ baseProfile, overrides, profile }: BackgroundActivitySettings): boolean =>
  profile === DEFAULT_BACKGROUND_ACTIVITY_PROFILE &&
  baseProfile === undefined &&
  Object.keys(overrides).length === 0

/** The settings of older programs have no `backgroundActivity`, but say the same in three separate fields. */
const resolveServerBackgroundActivitySettings = ({
  automaticGitFetchInterval,
  backgroundActivity,
  backgroundActivityProfile,
  providerHealthRefreshInterval
}: ServerSettings): ResolvedBackgroundActivitySettings =>
  isUntouched(backgroundActivity)
    ? {
        ...BACKGROUND_ACTIVITY_PRESETS[backgroundActivityProfile],
        automaticGitFetchInterval,
        providerHealthRefreshInterval
      }
    : resolveBackgroundActivitySettings(backgroundActivity)

export const normalizeServerBackgroundActivitySettings = (
  settings: ServerSettings
): BackgroundActivitySettings => inNormalForm(resolveServerBackgroundActivitySettings(settings))
