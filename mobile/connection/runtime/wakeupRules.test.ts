import { expect, it } from "vitest"
import type { NetworkState } from "../../platform/device/network"
import {
  mobileApplicationActiveWakeup,
  rememberedNetworkType,
  shouldProbeOnNetworkTypeChange
} from "./wakeupRules"

it.each([
  [null, "application-active-probe"],
  [1, "application-active-probe"],
  [0, "application-active-reconnect"]
])("the app comes back at 10 s; put aside at %s ms: %s", (backgroundedAt, expected) => {
  expect(mobileApplicationActiveWakeup(backgroundedAt, 10_000)).toBe(expected)
})

it("probes when the network changes its kind, not when it comes back", () => {
  const states: ReadonlyArray<[NetworkState["type"], boolean | null]> = [
    ["WIFI", true],
    ["CELLULAR", true],
    ["UNKNOWN", true],
    ["CELLULAR", null],
    ["CELLULAR", true],
    ["NONE", false],
    ["WIFI", true]
  ]
  let last: NetworkState["type"] = null
  const probes = states.map(([type, isConnected]) => {
    const probe = shouldProbeOnNetworkTypeChange(last, { type, isConnected })
    last = rememberedNetworkType(last, { type, isConnected })
    return probe
  })
  expect(probes).toEqual([false, true, false, false, false, false, false])
})
