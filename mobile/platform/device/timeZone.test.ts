import { expect, it, vi } from "vitest"
import { moveAppTo } from "./appState.testing"
import { restarts } from "./restart.testing"
import { followTimeZone } from "./timeZone"

it("the app starts anew once the user comes back to it in another time zone", async () => {
  followTimeZone()
  moveAppTo("background")
  moveAppTo("active")
  // The engine's own clock stays where it is.
  const { toLocaleTimeString } = Date.prototype
  vi.spyOn(Date.prototype, "toLocaleTimeString").mockImplementation(function (this: Date, language) {
    return toLocaleTimeString.call(this, language, { timeZone: "Asia/Tokyo" })
  })
  moveAppTo("background")
  await Promise.resolve()
  expect(restarts).toBe(0)
  moveAppTo("active")
  await vi.waitUntil(() => restarts === 1)
})
