import { afterEach, expect, it, vi } from "vitest"
import { links } from "../exchange/links"
import { appState } from "./appState"
import { moveAppTo } from "./appState.testing"
import { appUpdates } from "./appUpdates"
import { restarts } from "./restart.testing"
import { saveBeforeEnd } from "./savedBeforeEnd"
import { followTimeZone } from "./timeZone"
import { holdRestart } from "./unfinishedWork"

const HALF_AN_HOUR = 30 * 60_000

let time = Date.now()
vi.spyOn(Date, "now").mockImplementation(() => time)
let systemsZone: string | undefined
// The engine's own clock stays where it is.
const { toLocaleTimeString } = Date.prototype
vi.spyOn(Date.prototype, "toLocaleTimeString").mockImplementation(function (this: Date, language) {
  return toLocaleTimeString.call(this, language, { timeZone: systemsZone })
})
vi.useFakeTimers({ toFake: ["setTimeout"] })
followTimeZone()
vi.runAllTimers()
vi.useRealTimers()
// From now on, each test changes the time zone before the user leaves the app.

const leaveFor = async (ms: number) => {
  moveAppTo("background")
  time += ms
  moveAppTo("active")
  await new Promise((resolve) => setTimeout(resolve, 20))
}

afterEach(() => void (systemsZone = undefined))

it.each([
  ["she was only a moment away", HALF_AN_HOUR - 1, () => undefined],
  ["it takes so long to save everything that she is at work again", HALF_AN_HOUR, () => void (time += 500)],
  ["she begins to speak while everything is saved", HALF_AN_HOUR, () => holdRestart("正在听写的话")],
  [
    "a link has brought her back",
    HALF_AN_HOUR,
    () => {
      const asked = vi.spyOn(links, "hasBroughtUser").mockReturnValue(true)
      return () => asked.mockRestore()
    }
  ],
  [
    "an update starts it anew",
    HALF_AN_HOUR,
    () => {
      const activity = { ...appUpdates.activity(), isPending: true }
      const asked = vi.spyOn(appUpdates, "activity").mockReturnValue(activity)
      return () => asked.mockRestore()
    }
  ]
])("in another time zone, the app waits for the next long absence if %s", async (_, awayMs, whileSaving) => {
  const before = restarts
  systemsZone = "Asia/Tokyo"
  let endWork: (() => void) | undefined
  const endSaving = saveBeforeEnd(async () => {
    if (appState.current() === "active") endWork = whileSaving()
  })
  await leaveFor(awayMs)
  expect(restarts).toBe(before)
  endWork?.()
  endSaving()
  await leaveFor(HALF_AN_HOUR)
  expect(restarts).toBe(before + 1)
})

it.each([false, true])(
  "what she has left in a calculator keeps nobody in another zone's hours, also if an update waits: %s",
  async (isPending) => {
    const asked = vi.spyOn(appUpdates, "activity").mockReturnValue({ ...appUpdates.activity(), isPending })
    const mayRestart = holdRestart("计算器里填的内容", 24 * HALF_AN_HOUR)
    const before = restarts
    systemsZone = "Asia/Tokyo"
    await leaveFor(HALF_AN_HOUR)
    expect(restarts).toBe(before + 1)
    mayRestart()
    asked.mockRestore()
  }
)
