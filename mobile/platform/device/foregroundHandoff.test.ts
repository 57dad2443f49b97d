import { afterEach, beforeEach, expect, it, vi } from "vitest"
import { moveAppTo } from "./appState.testing"
import { isForegroundHandoffActive, steppingAside } from "./foregroundHandoff"

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it("knows another app that it has opened, though the system answers before that is there", async () => {
  await steppingAside(async () => undefined)
  expect(isForegroundHandoffActive()).toBe(true)
  vi.advanceTimersByTime(3000)
  expect(isForegroundHandoffActive()).toBe(false)
})

it("is back from a picker whose answer was lost", async () => {
  void steppingAside(() => new Promise(() => {}))
  vi.advanceTimersByTime(60_000)
  expect(isForegroundHandoffActive()).toBe(true)
  moveAppTo("background")
  moveAppTo("active")
  expect(isForegroundHandoffActive()).toBe(false)
})
