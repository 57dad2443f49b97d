import * as Result from "effect/Result"
import * as Schema from "effect/Schema"
import { expect, it } from "vitest"
import { DeviceActionInput, DeviceSettings } from "./deviceActions.ts"
import { DeviceError } from "./deviceErrors.ts"
import { SshDeviceHostConfig, SshDeviceHostConfigs } from "./deviceHosts.ts"

const host = { id: "studio", label: "Studio", target: "ann@studio" }

it.each([
  ["a host", SshDeviceHostConfig, host, "accepted"],
  ["the local id, trimmed first", SshDeviceHostConfig, { ...host, id: " local " }, "id is reserved."],
  ["another case", SshDeviceHostConfig, { ...host, id: "Local" }, "accepted"],
  ["the longest id", SshDeviceHostConfig, { ...host, id: "x".repeat(128) }, "accepted"],
  ["an id too long", SshDeviceHostConfig, { ...host, id: "x".repeat(129) }, "128"],
  [
    "a target that ssh takes for an option",
    SshDeviceHostConfig,
    { ...host, target: "-oProxyCommand=x" },
    "target"
  ],
  ["a target with more after it", SshDeviceHostConfig, { ...host, target: "studio rm" }, "target"],
  ["one id twice", SshDeviceHostConfigs, [host, { ...host, id: " studio" }], "ids must be unique."],
  ["ids that differ in case", SshDeviceHostConfigs, [host, { ...host, id: "Studio" }], "accepted"],
  ["no simulated location", DeviceSettings, { location: null }, "accepted"],
  [
    "the edge of the world",
    DeviceActionInput,
    { deviceId: "d", type: "setLocation", latitude: 90, longitude: -180 },
    "accepted"
  ],
  [
    "beyond the pole",
    DeviceActionInput,
    { deviceId: "d", type: "setLocation", latitude: 90.5, longitude: 0 },
    "latitude"
  ],
  [
    "a setting that is no switch",
    DeviceActionInput,
    { deviceId: "d", type: "setToggle", setting: "liquidGlass", value: true },
    "setting"
  ]
] as const)("%s", (_, schema: Schema.ConstraintDecoder<unknown>, value, outcome) => {
  const result = Schema.decodeUnknownResult(schema)(value)
  expect(Result.isSuccess(result) ? "accepted" : result.failure.message).toContain(outcome)
})

it.each([
  [
    { _tag: "DeviceOperationError", reason: "command_failed", exitCode: 0, cause: null },
    "Device install failed: The device command failed (exit code 0)."
  ],
  [
    { _tag: "DeviceOperationError", reason: "command_failed", cause: null },
    "Device install failed: The device command failed."
  ],
  [
    { _tag: "DeviceActionUnavailableError", reason: "unsupported", platform: "android" },
    "Device install is not supported on android."
  ]
])("explains %j", (fields, message) => {
  expect(Schema.decodeUnknownSync(DeviceError)({ operation: "install", ...fields }).message).toBe(message)
})
