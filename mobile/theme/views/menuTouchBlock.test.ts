import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { afterEach, beforeEach, expect, it, vi } from "vitest"
import {
  blockMenuTouches,
  clearMenuTouchBlock,
  menuTouchBlockedAtom,
  releaseMenuTouchBlockSoon
} from "./menuTouchBlock"

const blocked = () => appAtomRegistry.get(menuTouchBlockedAtom)

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  clearMenuTouchBlock()
  vi.useRealTimers()
})

it("never blocks when the menu is gone before the block starts", () => {
  blockMenuTouches()
  releaseMenuTouchBlockSoon()
  vi.advanceTimersByTime(60_000)
  expect(blocked()).toBe(false)
})

it("ends a moment after the menu, also when another menu had just been asked for", () => {
  blockMenuTouches()
  vi.advanceTimersByTime(10)
  expect(blocked()).toBe(true)
  blockMenuTouches()
  releaseMenuTouchBlockSoon()
  vi.advanceTimersByTime(399)
  expect(blocked()).toBe(true)
  vi.advanceTimersByTime(1)
  expect(blocked()).toBe(false)
})

it("ends by itself when nobody releases it", () => {
  blockMenuTouches()
  vi.advanceTimersByTime(60_000)
  expect(blocked()).toBe(false)
})
