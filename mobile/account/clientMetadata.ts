import type { AuthClientPresentationMetadata } from "@quarnix/contracts/environment/authorization"
import { device } from "../platform/device/device"

type DeviceType = "mobile" | "tablet" | "unknown"

const DEVICE_TYPES: Readonly<Record<string, DeviceType>> = { phone: "mobile", tablet: "tablet" }

/** Names that say no more than what the device is, and that some systems give to every device. */
const EMPTY_NAMES = ["", "iphone", "ipad"]

const telling = (name: string | null | undefined) => {
  const trimmed = name?.trim() ?? ""
  return EMPTY_NAMES.includes(trimmed.toLowerCase()) ? undefined : trimmed
}

/** What people call a device, so that they recognise it in a list. */
const deviceLabel = (options: {
  readonly os: string
  readonly deviceType: DeviceType
  readonly deviceName?: string | null
  readonly modelName?: string | null
}): string => {
  const { deviceName, deviceType, modelName, os } = options
  const ownName = os === "android" ? telling(deviceName) : undefined
  const kinds: Readonly<Record<string, string>> = { android: "安卓手机", ios: "iPhone" }
  return ownName ?? telling(modelName) ?? (deviceType === "tablet" ? "平板" : (kinds[os] ?? "手机"))
}

/** How this phone introduces itself, everywhere in the same words. */
export const authClientMetadata = (appVersion?: string): AuthClientPresentationMetadata => {
  const { kind, modelName, name, osVersion } = device()
  const deviceType = DEVICE_TYPES[kind] ?? "unknown"
  const osMajorVersion = Number.parseInt(osVersion ?? "", 10)
  const deviceModel = modelName?.trim()
  return {
    label: deviceLabel({ os: "android", deviceType, deviceName: name, modelName }),
    deviceType,
    os: "Android",
    ...(osMajorVersion > 0 && { osMajorVersion }),
    ...(deviceModel && { deviceModel }),
    surface: "mobile",
    ...(appVersion && { appVersion })
  }
}
