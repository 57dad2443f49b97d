import * as Schema from "effect/Schema"
import { described } from "../descriptions.ts"
import { DeviceHostId } from "./deviceHosts.ts"
import { DeviceHostStatuses, DeviceHostSummary, DeviceId, DevicePlatform, DeviceSummary } from "./devices.ts"

// Inputs and results of an agent's device tools. The descriptions are what the agent reads of them.

export const DeviceToolListResult = Schema.Struct({
  hostStatuses: DeviceHostStatuses,
  hosts: Schema.Array(DeviceHostSummary),
  devices: Schema.Array(DeviceSummary),
  open: Schema.Array(Schema.Struct({ hostId: DeviceHostId, deviceId: DeviceId }))
})
export type DeviceToolListResult = typeof DeviceToolListResult.Type

export const DeviceToolOpenInput = Schema.Struct({
  deviceId: Schema.optionalKey(
    described(
      "Simulator udid or emulator serial from device_list. Omit to use the booted device for the platform, or the most recently used one.",
      DeviceId
    )
  ),
  platform: Schema.optionalKey(
    described("Required when deviceId is omitted and both platforms are available.", DevicePlatform)
  ),
  hostId: Schema.optionalKey(described("Device host from device_list. Defaults to local.", DeviceHostId))
}).annotate({
  description:
    "Boots the device if needed, starts its live stream, and opens the Device panel so the user can watch. Returns how to drive it with the agent-device CLI."
})
export type DeviceToolOpenInput = typeof DeviceToolOpenInput.Type

export const DeviceToolOpenResult = Schema.Struct({
  device: DeviceSummary,
  /** The command to run, and the arguments that select this device. */
  agentDevice: Schema.Struct({ command: Schema.String, targetArgs: Schema.Array(Schema.String) }),
  quickStart: Schema.String
})
export type DeviceToolOpenResult = typeof DeviceToolOpenResult.Type

export const DeviceToolTargetInput = Schema.Struct({
  deviceId: Schema.optionalKey(
    described(
      "Device from device_list. Omit to use the device most recently opened in this thread.",
      DeviceId
    )
  ),
  hostId: Schema.optionalKey(DeviceHostId)
})
export type DeviceToolTargetInput = typeof DeviceToolTargetInput.Type

export const DeviceToolScreenshotResult = Schema.Struct({
  device: DeviceSummary,
  screenshot: Schema.Struct({
    mimeType: Schema.Literal("image/png"),
    data: Schema.String,
    width: Schema.Int,
    height: Schema.Int
  })
})
export type DeviceToolScreenshotResult = typeof DeviceToolScreenshotResult.Type

export const DeviceToolCloseInput = Schema.Struct({
  deviceId: Schema.optionalKey(
    described("Device to close. Omit to close every device in this thread.", DeviceId)
  ),
  hostId: Schema.optionalKey(DeviceHostId),
  shutdown: Schema.optionalKey(
    described("Also power the simulator or emulator off. Defaults to false.", Schema.Boolean)
  )
})
export type DeviceToolCloseInput = typeof DeviceToolCloseInput.Type
