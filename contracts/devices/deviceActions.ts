import * as Schema from "effect/Schema"
import { TrimmedNonEmptyString } from "../schema.ts"
import { DeviceHostId } from "./deviceHosts.ts"
import { DeviceId } from "./devices.ts"

export const DeviceAppearance = Schema.Literals(["light", "dark"])
export type DeviceAppearance = typeof DeviceAppearance.Type

export const DeviceTextSize = Schema.Literals(["small", "default", "large", "extra-large"])
export type DeviceTextSize = typeof DeviceTextSize.Type

export const DeviceColorFilter = Schema.Literals([
  "none",
  "grayscale",
  "red-green",
  "green-red",
  "blue-yellow"
])
export type DeviceColorFilter = typeof DeviceColorFilter.Type

export const DeviceOrientation = Schema.Literals([
  "portrait",
  "landscape_left",
  "portrait_upside_down",
  "landscape_right"
])
export type DeviceOrientation = typeof DeviceOrientation.Type

export const DevicePermission = Schema.Literals([
  "camera",
  "microphone",
  "photos",
  "contacts",
  "calendar",
  "reminders",
  "location",
  "notifications",
  "motion",
  "media-library",
  "faceid"
])
export type DevicePermission = typeof DevicePermission.Type

const LiquidGlass = Schema.Literals(["clear", "tinted"])

/** What a device tells of itself. A setting that it does not have is absent. */
export const DeviceSettings = Schema.Struct({
  appearance: Schema.optionalKey(DeviceAppearance),
  textSize: Schema.optionalKey(DeviceTextSize),
  reduceMotion: Schema.optionalKey(Schema.Boolean),
  increaseContrast: Schema.optionalKey(Schema.Boolean),
  reduceTransparency: Schema.optionalKey(Schema.Boolean),
  showBorders: Schema.optionalKey(Schema.Boolean),
  voiceOver: Schema.optionalKey(Schema.Boolean),
  liquidGlass: Schema.optionalKey(LiquidGlass),
  colorFilter: Schema.optionalKey(DeviceColorFilter),
  networkEnabled: Schema.optionalKey(Schema.Boolean),
  /** The simulated location; null when none is set. */
  location: Schema.optionalKey(
    Schema.NullOr(Schema.Struct({ latitude: Schema.Finite, longitude: Schema.Finite }))
  )
})
export type DeviceSettings = typeof DeviceSettings.Type

export const DeviceForegroundApp = Schema.Struct({
  id: Schema.String,
  name: Schema.optionalKey(Schema.String),
  version: Schema.optionalKey(Schema.String)
})
export type DeviceForegroundApp = typeof DeviceForegroundApp.Type

export const DeviceDetailInput = Schema.Struct({
  hostId: Schema.optionalKey(DeviceHostId),
  deviceId: DeviceId
})
export type DeviceDetailInput = typeof DeviceDetailInput.Type

export const DeviceDetail = Schema.Struct({
  hostId: DeviceHostId,
  deviceId: DeviceId,
  settings: DeviceSettings,
  foregroundApp: Schema.NullOr(DeviceForegroundApp),
  readAt: Schema.String
})
export type DeviceDetail = typeof DeviceDetail.Type

const action = <const Type extends string, const Fields extends Schema.Struct.Fields>(
  type: Type,
  fields: Fields
) => Schema.Struct({ ...DeviceDetailInput.fields, type: Schema.Literal(type), ...fields })

const degreesUpTo = (limit: number) =>
  Schema.Finite.check(Schema.isBetween({ minimum: -limit, maximum: limit }))
const app = { appId: TrimmedNonEmptyString }

export const DeviceActionInput = Schema.Union([
  action("setAppearance", { value: DeviceAppearance }),
  action("setTextSize", { value: DeviceTextSize }),
  action("setToggle", {
    setting: Schema.Literals([
      "reduceMotion",
      "increaseContrast",
      "reduceTransparency",
      "showBorders",
      "voiceOver",
      "networkEnabled"
    ]),
    value: Schema.Boolean
  }),
  action("setLiquidGlass", { value: LiquidGlass }),
  action("setColorFilter", { value: DeviceColorFilter }),
  action("setOrientation", { value: DeviceOrientation }),
  action("setLocation", { latitude: degreesUpTo(90), longitude: degreesUpTo(180) }),
  action("clearLocation", {}),
  action("setPermission", {
    ...app,
    permission: DevicePermission,
    decision: Schema.Literals(["grant", "revoke", "reset"])
  }),
  action("openUrl", { url: TrimmedNonEmptyString }),
  action("launchApp", app),
  action("terminateApp", app),
  action("shake", {}),
  action("sendPush", {
    ...app,
    payload: Schema.Union([Schema.String, Schema.Record(Schema.String, Schema.Unknown)])
  })
])
export type DeviceActionInput = typeof DeviceActionInput.Type
