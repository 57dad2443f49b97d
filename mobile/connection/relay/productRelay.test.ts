import { beforeEach, expect, it, vi } from "vitest"

beforeEach(() => vi.resetModules())

it.each([
  ["https://service.test", "wss://service.test/v1/relay"],
  ["http://127.0.0.1:4310", "ws://127.0.0.1:4310/v1/relay"],
  // The account's token would travel in the clear.
  ["http://service.test", ""],
  ["", ""]
])("beside the service %j the relay is %j, and no other is trusted", async (serviceOrigin, relay) => {
  vi.doMock("../../platform/device/serviceOrigin", () => ({ serviceOrigin }))
  const { isProductRelay, PRODUCT_RELAY_URL } = await import("./productRelay")
  expect(PRODUCT_RELAY_URL).toBe(relay)
  expect(isProductRelay(`${serviceOrigin}/v1/relay`)).toBe(relay !== "")
  expect(isProductRelay("wss://evil.test/v1/relay")).toBe(false)
  expect(isProductRelay("ws://service.test/v1/relay")).toBe(false)
})
