import { expect, it } from "vitest"
import { parsePairingPayload, parsePairingQrV2 } from "./pairingQr"

const now = 1_800_000_000
const key = "k".repeat(43)
const code = (fields: Record<string, string> = {}) =>
  `veskora://pair?${new URLSearchParams({
    v: "2",
    r: "c1",
    did: "D7",
    pk: key,
    ps: key,
    exp: String(now),
    ...fields
  })}`
const read = (text: string) => parsePairingQrV2(text, { nowMs: now * 1000 })

it("reads a code for pairing through the relay", () => {
  const relayUrl = "wss://service.test/v1/relay"
  const pairing = { relayId: "c1", relayUrl, did: "D7", pk: key, ps: key, exp: now }
  expect(read(code({ ah: "" }))).toEqual(pairing)
  expect(read(code({ ah: "abc_-6789012" }))).toEqual({ ...pairing, ah: "abc_-6789012" })
  expect(parsePairingQrV2(code({ r: "dev" }), { nowMs: now * 1000, devRelayUrl: "ws://dev.test" })).toEqual({
    ...pairing,
    relayId: "dev",
    relayUrl: "ws://dev.test"
  })
})

it.each([
  ["another relay, whatever else is wrong", { r: "C1", did: "" }, "这不是梧岚电脑生成的二维码。"],
  ["a development relay", { r: "dev" }, "这不是梧岚电脑生成的二维码。"],
  ["a long device id", { did: "d".repeat(129) }, "二维码中的电脑设备标识无效。"],
  ["a short secret", { ps: key.slice(1) }, "二维码中的配对密钥无效。"],
  ["an expiry that is no plain number", { exp: "1e9" }, "二维码有效期无效。"],
  ["an expiry past all counting", { exp: "9007199254740992" }, "二维码有效期无效。"],
  ["no expiry", { exp: "" }, "二维码有效期无效。"],
  ["a code out of date", { exp: String(now - 61) }, "二维码已过期，请在电脑上刷新。"],
  ["a code from the future", { exp: String(now + 361) }, "二维码无效，请在电脑上刷新后重新扫码。"],
  ["a short account hint", { ah: "a".repeat(11) }, "二维码中的账号标识无效。"]
])("refuses %s", (_, fields, message) => {
  expect(() => read(code(fields))).toThrow(message)
  // A faulty code is never taken for a link.
  expect(() => parsePairingPayload(code(fields), { nowMs: now * 1000 })).toThrow(message)
})

it("accepts a code to the last second on both sides", () => {
  expect(read(code({ exp: String(now - 60) }))).not.toBe(null)
  expect(read(code({ exp: String(now + 360) }))).not.toBe(null)
})

it("takes everything else for a link", () => {
  expect(parsePairingPayload("http://10.0.0.2:8420/pair#token=a")).toEqual({
    kind: "v1",
    pairingUrl: "http://10.0.0.2:8420/pair#token=a",
    parsed: { host: "http://10.0.0.2:8420", code: "a" }
  })
  expect(parsePairingPayload(code({ v: "3" })).kind).toBe("v1")
  expect(() => parsePairingPayload(" ")).toThrow("扫描到的二维码不包含配对 URL。")
})
