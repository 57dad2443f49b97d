import type { Device } from "./device"

const browsers = [
  ["Edg/", "Edge"],
  ["Firefox/", "Firefox"],
  ["Chrome/", "Chrome"],
  ["Safari/", "Safari"]
] as const

export const device = (): Device => {
  const agent = navigator.userAgent
  const browser = browsers.find(([mark]) => agent.includes(mark))?.[1]
  return {
    platform: "web",
    kind: /Android|iPhone/.test(agent) ? "phone" : "desktop",
    name: null,
    modelName: browser ? `${browser} 浏览器` : null,
    osVersion: null
  }
}
