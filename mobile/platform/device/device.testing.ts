import type { Device } from "./device"

export const device = (): Device => ({
  platform: "android",
  kind: "phone",
  name: "沈律师的手机",
  modelName: "Pixel 12",
  osVersion: "17"
})
