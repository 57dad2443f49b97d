import { describe, expect, it } from "vitest"
import { deriveWsBaseUrl, environmentEndpointUrl, normalizeHttpBaseUrl } from "./endpointUrls.ts"
import {
  encodeOAuthScope,
  oauthScopeSetEquals,
  parseAllowedOAuthScope,
  parseOAuthScope
} from "./oauthScopes.ts"

it.each([
  ["wss://host:8443/a/b?c=1#d", "https://host:8443/", "wss://host:8443/"],
  ["HTTP://192.168.1.100:8080", "http://192.168.1.100:8080/", "ws://192.168.1.100:8080/"],
  ["ws://[fe80::1]:80/x", "http://[fe80::1]/", "ws://[fe80::1]/"]
])("%s is reached at %s", (address, http, ws) => {
  expect(normalizeHttpBaseUrl(address)).toBe(http)
  expect(deriveWsBaseUrl(address)).toBe(ws)
})

it("refuses other schemes by name", () => {
  expect(() => normalizeHttpBaseUrl("ftp://host/")).toThrow("Endpoint must use HTTP or HTTPS. Received ftp:")
})

it("finds the API at the root of the origin", () => {
  expect(environmentEndpointUrl("https://host/prefix/?x=1", "/oauth/token")).toBe("https://host/oauth/token")
})

describe("scopes", () => {
  it.each([
    ["", null],
    ["a  b", null],
    ['a"b', null],
    ["relay:read relay:read", ["relay:read"]]
  ])("read %j as %j", (text, expected) => {
    expect(parseOAuthScope(text)).toEqual(expected)
  })

  it.each([
    ["b a", ["b", "a"]],
    ["a c", null],
    ["", null]
  ])("%j, where a and b are allowed, are %j", (value, expected) => {
    expect(parseAllowedOAuthScope({ value, allowedScopes: new Set(["a", "b"]) })).toEqual(expected)
  })

  it("are compared as sets", () => {
    expect(oauthScopeSetEquals("b a", ["a", "b"])).toBe(true)
    expect(oauthScopeSetEquals("a", ["a", "b"])).toBe(false)
  })

  it("are written only when each is valid and stands once", () => {
    expect(encodeOAuthScope(["a", "b"])).toBe("a b")
    expect(() => encodeOAuthScope([])).toThrow("OAuth scopes must be")
    try {
      encodeOAuthScope(["a", "b c", "a"])
      expect.unreachable()
    } catch (error) {
      expect(error).toMatchObject({ invalidScopes: ["b c"], duplicateScopes: ["a"] })
    }
  })
})
