import { expect, it } from "vitest"
import { connectFirstPhoneLabel, shouldShowConnectFirst } from "./connectFirst"

it("leads to a computer only who is known to have none, and does not mind", () => {
  const alone = { userId: "u1", connectionsReady: true, hasConnections: false, preferencesReady: true }
  const cases = [
    [{}, true],
    [{ userId: null }, false],
    [{ connectionsReady: false }, false],
    [{ hasConnections: true }, false],
    [{ preferencesReady: false }, false],
    [{ optOutAccounts: ["u1"] }, false],
    [{ optOutAccounts: ["u2"] }, true]
  ] as const
  for (const [change, isShown] of cases) {
    expect(shouldShowConnectFirst({ ...alone, ...change }), JSON.stringify(change)).toBe(isShown)
  }
})

it("shows a number without its middle, and leaves others alone", () => {
  expect(["138****8000", "13800138000", "+86 138 0013 8000"].map(connectFirstPhoneLabel)).toEqual([
    "138 **** 8000",
    "138 **** 8000",
    "+86 138 0013 8000"
  ])
})
