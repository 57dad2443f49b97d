import { ConnectionBlockedError, ConnectionTransientError } from "@quarnix/client-runtime/connection/errors"
import { expect, it } from "vitest"
import * as copy from "./pairingErrorCopy"

const blocked = (reason: ConnectionBlockedError["reason"], detail = "No.") =>
  new ConnectionBlockedError({ reason, detail })

it.each([
  [
    "its message before its reason",
    blocked("permission", "The token expired."),
    copy.PAIRING_ERROR_INVALID_CODE
  ],
  ["a clock before an expired code", "Token expired: Clock Skew", copy.PAIRING_ERROR_CLOCK],
  ["a refused code", { message: "invalid_pairing" }, copy.PAIRING_ERROR_INVALID_CODE],
  ["a refused right", new Error("Server answered status 403"), copy.PAIRING_ERROR_FORBIDDEN],
  ["a time-out", "Request timed out", copy.PAIRING_ERROR_UNREACHABLE],
  ["a closed port", "connect ECONNREFUSED", copy.PAIRING_ERROR_UNREACHABLE],
  ["a broken server", "Server answered status 503", copy.PAIRING_ERROR_UNREACHABLE],
  ["no such page", "Server answered status 404", copy.PAIRING_ERROR_BAD_INFO],
  ["the reason authentication", blocked("authentication"), copy.PAIRING_ERROR_INVALID_CODE],
  ["the reason permission", blocked("permission"), copy.PAIRING_ERROR_FORBIDDEN],
  ["the reason configuration", blocked("configuration"), copy.PAIRING_ERROR_BAD_INFO],
  ["the reason unsupported", blocked("unsupported"), copy.PAIRING_ERROR_UNSUPPORTED],
  ["a Chinese detail", blocked("replaced", "另一部手机在用。"), "另一部手机在用。"],
  ["an English detail", blocked("replaced"), copy.PAIRING_ERROR_GENERIC],
  [
    "what passes by itself",
    new ConnectionTransientError({ reason: "transport", detail: "Lost." }),
    copy.PAIRING_ERROR_UNREACHABLE
  ],
  ["Chinese with English in it", "请更新 Desktop", copy.PAIRING_ERROR_GENERIC],
  ["nothing", null, copy.PAIRING_ERROR_GENERIC],
  ["a number", 404, copy.PAIRING_ERROR_GENERIC]
])("explains a failed pairing by %s", (_, failure, expected) => {
  expect(copy.pairingErrorCopy(failure)).toBe(expected)
})
