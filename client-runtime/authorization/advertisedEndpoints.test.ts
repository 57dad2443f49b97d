import { expect, it } from "vitest"
import { classifyHostedHttpsCompatibility, createAdvertisedEndpoint } from "./advertisedEndpoints.ts"

it.each([
  ["ws://host", "compatible", "mixed-content-blocked"],
  ["wss://host", "compatible", "compatible"],
  ["https://host", "mixed-content-blocked", "unknown"]
] as const)("%s, thought %s, is %s to a page served over HTTPS", (url, current, expected) => {
  expect(classifyHostedHttpsCompatibility(url, current)).toBe(expected)
})

it("completes what an address says of itself", () => {
  const given = {
    id: "lan",
    label: "局域网",
    provider: { id: "core", label: "本机", kind: "core", isAddon: false },
    httpBaseUrl: "http://192.168.1.100:8080/x?y",
    reachability: "lan",
    source: "server"
  } as const
  expect(createAdvertisedEndpoint(given)).toEqual({
    ...given,
    httpBaseUrl: "http://192.168.1.100:8080/",
    wsBaseUrl: "ws://192.168.1.100:8080/",
    compatibility: { hostedHttpsApp: "mixed-content-blocked", desktopApp: "compatible" },
    status: "available"
  })
})
