import * as Schema from "effect/Schema"
import { PathSegment } from "../pathSegment.ts"
import { TrimmedNonEmptyString } from "../schema.ts"

export const RelayAgentAwarenessPlatform = Schema.Literals(["ios", "android"])
export type RelayAgentAwarenessPlatform = typeof RelayAgentAwarenessPlatform.Type

/** What a phone wants to be told of. */
export const RelayAgentAwarenessPreferences = Schema.Struct({
  liveActivitiesEnabled: Schema.Boolean,
  notificationsEnabled: Schema.Boolean,
  notifyOnApproval: Schema.Boolean,
  notifyOnInput: Schema.Boolean,
  notifyOnCompletion: Schema.Boolean,
  notifyOnFailure: Schema.Boolean
})
export type RelayAgentAwarenessPreferences = typeof RelayAgentAwarenessPreferences.Type

/** For which push service an iOS build is signed. */
export const RelayApnsEnvironment = Schema.Literals(["sandbox", "production"])
export type RelayApnsEnvironment = typeof RelayApnsEnvironment.Type

const IosMajorVersion = Schema.Int.check(Schema.isGreaterThanOrEqualTo(18))

/** Registers a phone, or changes its registration. */
export const RelayDeviceRegistrationRequest = Schema.Struct({
  deviceId: TrimmedNonEmptyString,
  label: TrimmedNonEmptyString,
  platform: RelayAgentAwarenessPlatform,
  iosMajorVersion: Schema.optionalKey(IosMajorVersion),
  androidApiLevel: Schema.optionalKey(Schema.Int.check(Schema.isGreaterThanOrEqualTo(24))),
  appVersion: Schema.optionalKey(TrimmedNonEmptyString),
  bundleId: Schema.optionalKey(TrimmedNonEmptyString),
  apsEnvironment: Schema.optionalKey(RelayApnsEnvironment),
  pushToken: Schema.optionalKey(TrimmedNonEmptyString),
  pushToStartToken: Schema.optionalKey(TrimmedNonEmptyString),
  preferences: RelayAgentAwarenessPreferences
}).check(
  Schema.makeFilter(
    (device) =>
      device.platform === "ios"
        ? device.iosMajorVersion !== undefined
        : device.androidApiLevel !== undefined &&
          device.iosMajorVersion === undefined &&
          device.apsEnvironment === undefined &&
          device.pushToStartToken === undefined,
    { expected: "the version of the device's own platform, and nothing that only the other one has" }
  )
)
export type RelayDeviceRegistrationRequest = typeof RelayDeviceRegistrationRequest.Type

/** A registered phone, as the relay lists it. */
export const RelayClientDeviceRecord = Schema.Struct({
  deviceId: TrimmedNonEmptyString,
  label: TrimmedNonEmptyString,
  platform: RelayAgentAwarenessPlatform,
  iosMajorVersion: Schema.NullOr(IosMajorVersion),
  androidApiLevel: Schema.optionalKey(Schema.NullOr(Schema.Int)),
  appVersion: Schema.NullOr(TrimmedNonEmptyString),
  notifications: Schema.Struct({
    enabled: Schema.Boolean,
    notifyOnApproval: Schema.Boolean,
    notifyOnInput: Schema.Boolean,
    notifyOnCompletion: Schema.Boolean,
    notifyOnFailure: Schema.Boolean
  }),
  liveActivities: Schema.Struct({ enabled: Schema.Boolean }),
  updatedAt: TrimmedNonEmptyString
})
export type RelayClientDeviceRecord = typeof RelayClientDeviceRecord.Type

export const RelayListDevicesResponse = Schema.Struct({ devices: Schema.Array(RelayClientDeviceRecord) })
export type RelayListDevicesResponse = typeof RelayListDevicesResponse.Type

/** The list for clients that know iOS phones only: they could not read a list with any other phone in it. */
export const RelayListDevicesResponseV1 = Schema.Struct({
  devices: Schema.Array(
    Schema.Struct({
      ...RelayClientDeviceRecord.fields,
      platform: Schema.Literal("ios"),
      iosMajorVersion: IosMajorVersion
    })
  )
})
export type RelayListDevicesResponseV1 = typeof RelayListDevicesResponseV1.Type

export const RelayLiveActivityRegistrationRequest = Schema.Struct({
  deviceId: TrimmedNonEmptyString,
  activityPushToken: TrimmedNonEmptyString
})
export type RelayLiveActivityRegistrationRequest = typeof RelayLiveActivityRegistrationRequest.Type

export const RelayDeviceUnregistrationParams = Schema.Struct({ deviceId: PathSegment(TrimmedNonEmptyString) })
export type RelayDeviceUnregistrationParams = typeof RelayDeviceUnregistrationParams.Type
