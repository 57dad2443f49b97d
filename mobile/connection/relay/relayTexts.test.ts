import { expect, it } from "vitest"
import {
  pairingFailureMessage,
  relayCloseMessage,
  relayCloseNeedsManualAction,
  resolveRelayConnectionError
} from "./relayTexts"

it.each([
  // The relay could not even tell whether another phone is there.
  [4404, "mobile_replaced", /^电脑不在线/],
  [4001, "mobile_replaced", /^这台电脑正在被另一部手机使用$/],
  [1006, "mobile_replaced", null],
  [4110, "heartbeat_timeout", /^和电脑的连接中断了/],
  [4110, "mobile_replaced", null],
  [1000, "heartbeat_timeout", null],
  [4403, "not_paired", /^这部手机还没有和电脑配对/],
  [1006, "relay session lost", null]
])("a close with %i %s says %s", (code, reason, said) => {
  const message = relayCloseMessage({ code, reason })
  if (said === null) expect(message).toBe(null)
  else expect(message).toMatch(said)
  const computer = { connectionError: "网络不通", relayCloseReason: { code, reason } }
  expect(resolveRelayConnectionError({ ...computer, isRelayManaged: true })).toBe(message ?? "网络不通")
  expect(resolveRelayConnectionError({ ...computer, isRelayManaged: false })).toBe("网络不通")
})

it.each([
  [4001, "mobile_replaced", true],
  [1006, "mobile_replaced", false],
  [4403, "not_paired", true],
  [4404, "device_not_online", false]
])("a close with %i %s that stays until the user acts: %s", (code, reason, needed) => {
  expect(relayCloseNeedsManualAction({ code, reason })).toBe(needed)
})

it("a reason that nobody knows fails in plain words", () => {
  expect(pairingFailureMessage("constructor")).toBe("配对失败，请重试。")
  expect(relayCloseMessage({ code: 1000, reason: "constructor" })).toBe(null)
})
