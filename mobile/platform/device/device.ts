import * as SystemDevice from "expo-device"

export interface Device {
  readonly platform: "android" | "web"
  readonly kind: "phone" | "tablet" | "desktop" | "unknown"
  /** The name that the user has given the device. */
  readonly name: string | null
  /** The maker's name for the device. */
  readonly modelName: string | null
  readonly osVersion: string | null
}

const kinds: Readonly<Record<number, Device["kind"]>> = {
  [SystemDevice.DeviceType.PHONE]: "phone",
  [SystemDevice.DeviceType.TABLET]: "tablet",
  [SystemDevice.DeviceType.DESKTOP]: "desktop"
}

export const device = (): Device => ({
  platform: "android",
  kind: kinds[SystemDevice.deviceType ?? 0] ?? "unknown",
  name: SystemDevice.deviceName,
  modelName: SystemDevice.modelName,
  osVersion: SystemDevice.osVersion
})
