import * as Schema from "effect/Schema"
import { OpaqueFailure } from "../schema.ts"
import { DeviceHostId } from "./deviceHosts.ts"
import { DeviceId, DevicePlatform } from "./devices.ts"

export class DeviceHostUnavailableError extends Schema.TaggedError<DeviceHostUnavailableError>()(
  "DeviceHostUnavailableError",
  { hostId: DeviceHostId, reason: Schema.String }
) {
  override get message() {
    return `Device host ${this.hostId} is unavailable: ${this.reason}`
  }
}

export class DevicePlatformUnavailableError extends Schema.TaggedError<DevicePlatformUnavailableError>()(
  "DevicePlatformUnavailableError",
  { hostId: DeviceHostId, platform: DevicePlatform, reason: Schema.String }
) {
  override get message() {
    return `${this.platform} devices are unavailable on host ${this.hostId}: ${this.reason}`
  }
}

export class DeviceNotFoundError extends Schema.TaggedError<DeviceNotFoundError>()("DeviceNotFoundError", {
  hostId: DeviceHostId,
  deviceId: DeviceId
}) {
  override get message() {
    return `Device ${this.deviceId} was not found on host ${this.hostId}.`
  }
}

const BOOT_FAILURES = {
  disk_space: "There is not enough free disk space on the environment server.",
  timeout: "The device did not become ready in time.",
  launch_failed:
    "The simulator or emulator could not start. Check its configuration on the environment server."
}

export class DeviceBootError extends Schema.TaggedError<DeviceBootError>()("DeviceBootError", {
  hostId: DeviceHostId,
  deviceId: DeviceId,
  reason: Schema.Literals(["disk_space", "timeout", "launch_failed"]),
  cause: OpaqueFailure
}) {
  override get message() {
    return `Device ${this.deviceId} failed to boot: ${BOOT_FAILURES[this.reason]}`
  }
}

const OPERATION_FAILURES = {
  request_failed: "Could not communicate with device support. Try refreshing devices.",
  invalid_payload: "The device request could not be encoded.",
  settings_failed: "Could not read or save device settings.",
  hub_rejected: "The device hub could not complete the request."
}

export class DeviceOperationError extends Schema.TaggedError<DeviceOperationError>()("DeviceOperationError", {
  operation: Schema.String,
  reason: Schema.Literals([
    "command_failed",
    "request_failed",
    "invalid_payload",
    "settings_failed",
    "hub_rejected"
  ]),
  exitCode: Schema.optionalKey(Schema.Finite),
  cause: OpaqueFailure
}) {
  override get message() {
    return `Device ${this.operation} failed: ${this.failure}`
  }

  private get failure() {
    if (this.reason !== "command_failed") return OPERATION_FAILURES[this.reason]
    const exit = this.exitCode === undefined ? "" : ` (exit code ${this.exitCode})`
    return `The device command failed${exit}.`
  }
}

export class DeviceActionUnavailableError extends Schema.TaggedError<DeviceActionUnavailableError>()(
  "DeviceActionUnavailableError",
  {
    operation: Schema.String,
    platform: DevicePlatform,
    reason: Schema.Literals(["unsupported", "helper_missing"])
  }
) {
  override get message() {
    return this.reason === "helper_missing"
      ? `Device ${this.operation} requires a helper missing from this install. Set up device support again.`
      : `Device ${this.operation} is not supported on ${this.platform}.`
  }
}

const deviceErrors = [
  DeviceHostUnavailableError,
  DevicePlatformUnavailableError,
  DeviceNotFoundError,
  DeviceBootError,
  DeviceOperationError,
  DeviceActionUnavailableError
] as const

export const DeviceError = Schema.Union(deviceErrors)
export type DeviceError = typeof DeviceError.Type

export class DeviceToolUnavailableError extends Schema.TaggedError<DeviceToolUnavailableError>()(
  "DeviceToolUnavailableError",
  { reason: Schema.String }
) {
  override get message() {
    return this.reason
  }
}

/** What an agent's device tools may answer. */
export const DeviceToolError = Schema.Union([DeviceToolUnavailableError, ...deviceErrors])
export type DeviceToolError = typeof DeviceToolError.Type
