import { settled } from "@quarnix/shared/settled.testing"
import { afterEach, beforeEach, expect, it, vi } from "vitest"
import { savingSoon } from "./savingSoon"

beforeEach(() => void vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"] }))
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

it("is not put off for good by letters that come faster than a busy engine", async () => {
  const onTime = setTimeout
  vi.stubGlobal("setTimeout", (callback: () => void, delay: number) => onTime(callback, delay + 150))
  const save = vi.fn(async () => undefined)
  const { now, soon } = savingSoon(save, () => true)
  await now()
  for (let letter = 0; letter < 20; letter++) {
    soon()
    vi.advanceTimersByTime(100)
  }
  await settled()
  expect(save.mock.calls.length).toBeGreaterThan(1)
})

it("writes once for all that changed while the disk was slow", async () => {
  const slow = Promise.withResolvers<void>()
  const save = vi.fn(() => slow.promise)
  const { flush, now, soon } = savingSoon(save, () => true)
  void now()
  await settled()
  for (let second = 0; second < 5; second++) {
    soon()
    vi.advanceTimersByTime(1000)
  }
  slow.resolve()
  await flush()
  expect(save).toHaveBeenCalledTimes(2)
})
