import { describe, expect, it } from "vitest"
import {
  buildPairingUrl,
  completeAddress,
  extractPairingUrlFromQrPayload,
  PairingPublicKeyInvalidError,
  parsePairingUrl,
  stripRelayPairingMetadata
} from "./pairingLink"

const pk = "k".repeat(43)
const relay = "wss://service.test/v1/relay"
const details = new URLSearchParams({ pk, relay, did: "D7" })

describe("a pairing link", () => {
  it.each([
    ["nothing", "  ", { host: "", code: "" }],
    ["an address without a scheme", "10.0.0.2:8420", { host: "10.0.0.2:8420", code: "" }],
    ["a name with a port", "studio.local:8420", { host: "studio.local:8420", code: "" }],
    [
      "a direct link, whose fragment wins",
      " http://10.0.0.2:8420/pair?x=1&did=D7&token=query#token=a%20b&pk=ignored ",
      { host: "http://10.0.0.2:8420", code: "a b", did: "D7" }
    ],
    [
      "a direct link with an empty fragment",
      "https://pc.test/?token=query#token=",
      { host: "https://pc.test", code: "query" }
    ],
    [
      "a hosted link",
      "https://web.test/pair?host=10.0.0.2:8420/&label=x&pk=#token= a ",
      { host: "10.0.0.2:8420", code: "a" }
    ],
    [
      "relay details",
      `https://pc.test?${details}#token=a`,
      { host: "https://pc.test", code: "a", publicKey: pk, relay, did: "D7" }
    ]
  ])("reads %s", (_, text, expected) => {
    expect(parsePairingUrl(text)).toEqual(expected)
  })

  it.each([
    "wss://relay.test/v1/relay",
    "ws://service.test/v1/relay",
    "wss://service.test.evil.test/v1/relay",
    "wss://service.test@evil.test/v1/relay",
    "service.test"
  ])("has no relay details when they lead to %s", (foreign) => {
    const query = new URLSearchParams({ pk, relay: foreign, did: "D7" })
    const expected = { host: "https://pc.test", code: "a" }
    expect(parsePairingUrl(`https://pc.test?${query}#token=a`)).toEqual(expected)
  })

  it.each([
    ["42 characters", pk.slice(1)],
    ["44 characters", `${pk}k`],
    ["a character of plain base64", `%2B${pk.slice(1)}`]
  ])("is refused for a key of %s, without quoting the code", (_, key) => {
    for (const link of [`https://pc.test?pk=${key}`, `https://web.test?host=pc.test&pk=${key}`]) {
      expect(() => parsePairingUrl(`${link}#token=secret`)).toThrow(PairingPublicKeyInvalidError)
      expect(() => parsePairingUrl(`${link}#token=secret`)).not.toThrow(/secret/)
    }
  })
})

it.each([
  [
    "with its own details first",
    `veskora-preview://x?${new URLSearchParams({ pairingUrl: "http://10.0.0.2/?did=D1#token=a", did: "D2" })}`,
    "http://10.0.0.2/?did=D2#token=a"
  ],
  ["but not a broken one", "veskora://pair?pairingUrl=broken", "veskora://pair?pairingUrl=broken"],
  ["and from no other app", "other://x?pairingUrl=http://a.test", "other://x?pairingUrl=http://a.test"]
])("takes the link out of one that opens the app, %s", (_, payload, expected) => {
  expect(extractPairingUrlFromQrPayload(` ${payload} `)).toBe(expected)
})

it.each([
  ["192.168.1.100:8080", "http://192.168.1.100:8080"],
  ["192。168。1。100：8080", "http://192.168.1.100:8080"],
  ["[fe80::1]:8080", "http://[fe80::1]:8080"],
  ["pc.test:8080", "https://pc.test:8080"],
  ["1.2.3.4.test", "https://1.2.3.4.test"],
  ["http://pc.test", "http://pc.test"],
  ["  ", ""]
])("completes the address %s", (typed, expected) => {
  expect(completeAddress(typed)).toBe(expected)
})

it("builds the link that it reads", () => {
  const link = buildPairingUrl(" 10.0.0.2:8420 ", "a b&c", { did: " D7 ", relay: " " })
  expect(link).toBe("http://10.0.0.2:8420/?did=D7#token=a+b%26c")
  expect(parsePairingUrl(link!)).toEqual({ host: "http://10.0.0.2:8420", code: "a b&c", did: "D7" })
  expect(buildPairingUrl(" pc.test ", " ", { did: "D7" })).toBe("https://pc.test")
  expect(buildPairingUrl("192.168.1.1000:8080", "a")).toBeNull()
})

it("shows a Chinese name as it was typed", () => {
  const link = buildPairingUrl("主机.test:8420", "a")
  expect(parsePairingUrl(link!)).toEqual({ host: "https://主机.test:8420", code: "a" })
})

it("takes only the relay details out of a link", () => {
  expect(stripRelayPairingMetadata(`https://pc.test/?x=1&${details}#token=a`)).toBe(
    "https://pc.test/?x=1#token=a"
  )
})
