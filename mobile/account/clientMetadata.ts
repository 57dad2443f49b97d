import type { AuthClientPresentationMetadata } from "@quarnix/contracts/environment/authorization"
import { device } from "../platform/device/device"
import { cutText } from "../theme/text/cutText"

type DeviceType = "mobile" | "tablet" | "unknown"

const DEVICE_TYPES: Readonly<Record<string, DeviceType>> = { phone: "mobile", tablet: "tablet" }

/** Names that say no more than what the device is, and that some systems give to every device. */
const EMPTY_NAMES = ["", "iphone", "ipad"]

const telling = (name: string | null | undefined) => {
  const trimmed = name?.trim() ?? ""
  return EMPTY_NAMES.includes(trimmed.toLowerCase()) ? undefined : trimmed
}

/** What people call a device, so that they recognise it in a list. */
const deviceLabel = ({ kind, modelName, name }: ReturnType<typeof device>): string =>
  telling(name) ?? telling(modelName) ?? (kind === "tablet" ? "平板" : "安卓手机")

/** How this phone introduces itself, everywhere in the same words. */
export const authClientMetadata = (appVersion?: string): AuthClientPresentationMetadata => {
  const thisDevice = device()
  const { kind, modelName, osVersion } = thisDevice
  const osMajorVersion = Number.parseInt(osVersion ?? "", 10)
  const deviceModel = modelName?.trim()
  return {
    label: deviceLabel(thisDevice),
    deviceType: DEVICE_TYPES[kind] ?? "unknown",
    os: "Android",
    ...(osMajorVersion > 0 && { osMajorVersion }),
    ...(deviceModel && { deviceModel }),
    surface: "mobile",
    ...(appVersion && { appVersion })
  }
}

const LONGEST_NAME = 64

/** The phone's names as computers store them in their lists of phones. */
export const registeredNames = ({
  deviceModel,
  label
}: AuthClientPresentationMetadata): { readonly label: string; readonly model?: string } => {
  const short = (name = "") => cutText(name.trim(), LONGEST_NAME)
  const model = short(deviceModel)
  return { label: short(label) || "手机", ...(model && { model }) }
}
