import { expect, it } from "vitest"
import { normalizeRelayIssuer } from "./relayJwt.ts"
import { isSecureRelayUrl, normalizeSecureRelayUrl } from "./relayUrls.ts"

it.each([
  [" https://relay.test// ", "https://relay.test"],
  ["https://relay.test:444", "https://relay.test:444"],
  ["https://relay.test/relay", null],
  ["relay.test", null]
])("the relay at %j is %s", (address, origin) => {
  expect(normalizeSecureRelayUrl(address)).toBe(origin)
  expect(isSecureRelayUrl(address)).toBe(origin !== null)
})

it("names an issuer in one way", () => {
  expect(normalizeRelayIssuer(" https://relay.test/a/b/// ")).toBe("https://relay.test/a/b")
})
