import * as Schema from "effect/Schema"
import { ThreadId } from "../identifiers.ts"
import { TrimmedNonEmptyString, textUpTo } from "../schema.ts"
import { DeviceHostId } from "./deviceHosts.ts"

export const DevicePlatform = Schema.Literals(["ios", "android"])
export type DevicePlatform = typeof DevicePlatform.Type

/** A simulator's udid or an emulator's serial. */
export const DeviceId = textUpTo(256)
export type DeviceId = typeof DeviceId.Type

export const DeviceSummary = Schema.Struct({
  hostId: DeviceHostId,
  id: DeviceId,
  platform: DevicePlatform,
  name: TrimmedNonEmptyString,
  version: Schema.String,
  booted: Schema.Boolean,
  /** True for a real device, false for a simulator or emulator. */
  physical: Schema.Boolean
})
export type DeviceSummary = typeof DeviceSummary.Type

export const DevicePlatformAvailability = Schema.Struct({
  platform: DevicePlatform,
  available: Schema.Boolean,
  reason: Schema.optionalKey(Schema.String)
})
export type DevicePlatformAvailability = typeof DevicePlatformAvailability.Type

export const DeviceHostSummary = Schema.Struct({
  id: DeviceHostId,
  kind: Schema.Literals(["local", "ssh"]),
  label: TrimmedNonEmptyString,
  platforms: Schema.Array(DevicePlatformAvailability),
  hubInstalled: Schema.Boolean,
  /** The command-line tool with which agents drive a device. */
  agentDeviceInstalled: Schema.Boolean
})
export type DeviceHostSummary = typeof DeviceHostSummary.Type

export const DeviceHostStatus = Schema.Literals([
  "disabled",
  "idle",
  "installing",
  "starting",
  "ready",
  "failed"
])
export type DeviceHostStatus = typeof DeviceHostStatus.Type

export const DeviceHostStatuses = Schema.Record(
  DeviceHostId,
  Schema.Struct({ status: DeviceHostStatus, detail: Schema.optionalKey(Schema.String) })
)
export type DeviceHostStatuses = typeof DeviceHostStatuses.Type

/** A device opened for a thread. */
export const DeviceSession = Schema.Struct({
  threadId: ThreadId,
  hostId: DeviceHostId,
  deviceId: DeviceId,
  platform: DevicePlatform,
  openedAt: Schema.String
})
export type DeviceSession = typeof DeviceSession.Type

export const DeviceServiceState = Schema.Struct({
  hosts: Schema.Array(DeviceHostSummary),
  /** The status of all hosts taken together. */
  hostStatus: DeviceHostStatus,
  hostStatusDetail: Schema.optionalKey(Schema.String),
  hostStatuses: DeviceHostStatuses,
  devices: Schema.Array(DeviceSummary),
  sessions: Schema.Array(DeviceSession),
  /** Devices that are starting, each with the thread that asked for it. */
  bootingDevices: Schema.optionalKey(
    Schema.Array(Schema.Struct({ ...DeviceSummary.fields, threadId: ThreadId }))
  ),
  onboardingCompleted: Schema.Boolean,
  agentAccessEnabled: Schema.Boolean,
  hubBasePath: Schema.String,
  revision: Schema.Int
})
export type DeviceServiceState = typeof DeviceServiceState.Type

export const DeviceListInput = Schema.Struct({})
export type DeviceListInput = typeof DeviceListInput.Type

export const DeviceConfigureInput = Schema.Struct({
  enabled: Schema.optionalKey(Schema.Boolean),
  agentAccessEnabled: Schema.optionalKey(Schema.Boolean),
  onboardingCompleted: Schema.optionalKey(Schema.Boolean)
})
export type DeviceConfigureInput = typeof DeviceConfigureInput.Type

const hostId = Schema.optionalKey(DeviceHostId)

export const DeviceOpenInput = Schema.Struct({
  threadId: ThreadId,
  hostId,
  deviceId: DeviceId,
  platform: DevicePlatform,
  /** True to start the device if it is not running. */
  boot: Schema.optionalKey(Schema.Boolean)
})
export type DeviceOpenInput = typeof DeviceOpenInput.Type

export const DeviceCloseInput = Schema.Struct({
  hostId,
  threadId: ThreadId,
  deviceId: Schema.optionalKey(DeviceId),
  /** True to power the device off, too. */
  shutdown: Schema.optionalKey(Schema.Boolean)
})
export type DeviceCloseInput = typeof DeviceCloseInput.Type

export const DeviceShutdownInput = Schema.Struct({ hostId, deviceId: DeviceId, platform: DevicePlatform })
export type DeviceShutdownInput = typeof DeviceShutdownInput.Type
