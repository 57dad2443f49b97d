import { expect, it } from "vitest"
import { base64UrlToBytes, bytesToBase64Url } from "./base64Url.ts"

it.each([[0], [1], [2], [32], [8191], [60_000]])("%i bytes come back as they were", (length) => {
  const bytes = crypto.getRandomValues(new Uint8Array(length))
  const text = bytesToBase64Url(bytes)
  expect(text).toBe(Buffer.from(bytes).toString("base64url"))
  expect(base64UrlToBytes(text, bytes.length)).toEqual(bytes)
})

it.each([
  ["A", undefined, "Invalid base64url value."],
  ["AA==", undefined, "Invalid base64url value."],
  ["a+b/", undefined, "Invalid base64url value."],
  ["AAAA\n", undefined, "Invalid base64url value."],
  ["AA", 32, "Expected 32 bytes."]
])("refuses %j as %s bytes", (text, length, message) => {
  expect(() => base64UrlToBytes(text, length)).toThrow(message)
})
