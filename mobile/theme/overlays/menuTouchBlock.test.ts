import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { afterEach, beforeEach, expect, it, vi } from "vitest"
import {
  blockMenuTouches,
  clearMenuTouchBlock,
  menuTouchBlockedAtom,
  releaseMenuTouchBlockSoon
} from "./menuTouchBlock"

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  clearMenuTouchBlock()
  vi.useRealTimers()
})

const block = blockMenuTouches
const release = releaseMenuTouchBlockSoon

it.each([
  ["from the next moment on", [block, 0], true],
  ["and not before", [block], false],
  ["for no longer than a minute", [block, 60_000], false],
  ["until its menu has closed, and a moment more", [block, 0, release, 399], true],
  ["and then no more", [block, 0, release, 400], false],
  ["not at all for a menu that closes at once", [block, release, 0], false],
  ["no longer where a second menu closes at once", [block, 0, block, release, 400], false],
  ["for a second menu that opens while the first one goes", [block, 0, release, block, 400], true]
])("a menu keeps touches from what lies below it %s", (_, steps, isBlocked) => {
  for (const step of steps) {
    if (typeof step === "number") vi.advanceTimersByTime(step)
    else step()
  }
  expect(appAtomRegistry.get(menuTouchBlockedAtom)).toBe(isBlocked)
})
