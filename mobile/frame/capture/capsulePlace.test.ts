import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { expect, it } from "vitest"
import { GLASS_TAB_BAR, glassTabBarGeometry, twoPaneLeftWidth } from "../shellLayout"
import { CAPSULE_HEIGHT, capsulePlace, captureSlotAtom, claimCaptureSlot } from "./capsulePlace"

const UPRIGHT = { top: 40, bottom: 34, left: 0, right: 0 }
const ON_TABLE = { top: 0, bottom: 0, left: 0, right: 0 }
const FULL_RAIL = { railWidth: 232, compact: false }
const ON_ITS_SIDE = { top: 0, bottom: 20, left: 0, right: 80 }

it("has one place, that of the screen which came last", () => {
  const slot = () => appAtomRegistry.get(captureSlotAtom)
  const leaveTabs = claimCaptureSlot("tabs")
  const leaveCase = claimCaptureSlot("case")
  expect(slot()).toBe("case")
  leaveTabs()
  expect(slot()).toBe("case")
  leaveCase()
  expect(slot()).toBeNull()
})

it("covers neither the tabs, nor the steward's button, nor what is written at the foot", () => {
  const bar = glassTabBarGeometry(390, UPRIGHT.bottom, UPRIGHT)
  const tabs = capsulePlace("tabs", 390, UPRIGHT, null)
  expect(tabs.bottom).toBeGreaterThan(bar.bottom + GLASS_TAB_BAR.height)
  const ofCase = capsulePlace("case", 390, UPRIGHT, null)
  expect(ofCase.right).toBeGreaterThan(bar.right + GLASS_TAB_BAR.height)
  expect(ofCase.bottom! + CAPSULE_HEIGHT / 2).toBe(bar.bottom + GLASS_TAB_BAR.height / 2)
  expect(capsulePlace(null, 390, UPRIGHT, null)).not.toHaveProperty("bottom")
  expect(capsulePlace("chats", 390, UPRIGHT, null)).not.toHaveProperty("bottom")
  const overList = capsulePlace("chats", 1180, ON_TABLE, FULL_RAIL)
  expect(overList.left).toBeGreaterThan(FULL_RAIL.railWidth)
  expect(1180 - overList.right).toBeLessThan(FULL_RAIL.railWidth + twoPaneLeftWidth(FULL_RAIL))
  // Where the tabs stand at the side, the foot is free.
  expect(capsulePlace("tabs", 844, ON_ITS_SIDE, null).bottom).toBeLessThan(GLASS_TAB_BAR.height)
})
