import { expect, it } from "vitest"
import { topBarSolidHeight } from "../theme/topBar"
import {
  contentInsets,
  glassTabBarGeometry,
  resolveRailLayout,
  resolveShellLayout,
  tabBarContentInset
} from "./shellLayout"

const sides = (left: number, right: number) => ({ left, right })

it.each([
  ["a phone", 390, 844, sides(0, 0), "bar"],
  ["a phone on its side, with little margin", 844, 390, sides(63, 0), "bar"],
  ["margins of 64 at both sides", 844, 390, sides(64, 64), "strip right, 2 panes"],
  ["a broad margin on the left", 780, 390, sides(80, 0), "strip left, 2 panes"],
  ["a margin beats a rail", 1280, 800, sides(0, 80), "strip right, 2 panes"],
  ["the narrowest window with a rail", 778, 600, sides(0, 0), "rail 78, 2 panes"],
  ["one narrower", 777, 600, sides(0, 0), "bar"],
  ["the narrowest with a full rail", 932, 600, sides(0, 0), "rail 232, 2 panes"],
  ["one lower", 1200, 599, sides(0, 0), "bar"],
  ["a small margin that takes the second pane", 790, 800, sides(20, 0), "rail 78, 1 pane"]
])("frames %s", (_, width, height, insets, expected) => {
  const rail = resolveRailLayout(width, height, insets)
  const layout = resolveShellLayout(width, contentInsets(insets, rail))
  const panes = layout.panes === "two" ? "2 panes" : "1 pane"
  const frame = () => {
    if (rail !== null) return `rail ${rail.railWidth}, ${panes}`
    return layout.mode === "bottom-bar" ? "bar" : `strip ${layout.edge}, ${panes}`
  }
  expect(frame()).toBe(expected)
})

it.each([
  [390, 34, { bottom: 20, barWidth: 348, left: 21, right: 21, contentBottomInset: 106 }],
  [360, 0, { bottom: 12, barWidth: 318, left: 21, right: 21, contentBottomInset: 98 }],
  [800, 0, { bottom: 12, barWidth: 480, left: 160, right: 160, contentBottomInset: 98 }]
])("the bar of a window %i wide lies in its middle", (width, bottom, expected) => {
  expect(glassTabBarGeometry(width, bottom)).toMatchObject(expected)
})

it("a page ends above what lies over it, and begins below the top bar", () => {
  const insets = { top: 24, bottom: 20, left: 0, right: 0 }
  expect(tabBarContentInset(390, insets)).toBe(98)
  expect(tabBarContentInset(1000, { ...insets, left: 232 })).toBe(36)
  expect(topBarSolidHeight(24)).toBe(72)
  expect(topBarSolidHeight(47)).toBe(93)
})
