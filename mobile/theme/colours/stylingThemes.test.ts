import { createRequire } from "node:module"
import { expect, it } from "vitest"
import {
  createMobileThemeRuntimeOperations,
  getMobileUniwindThemeName,
  MOBILE_RUNTIME_THEME_NAMES,
  type MobileThemeRuntimeState
} from "./stylingThemes"
import { MOBILE_THEME_IDS } from "./themeChoice"

const state = { baseFontSize: 16, themeAppearance: "light", themeMode: "system" } as const

const told = (previous: MobileThemeRuntimeState | null, next: MobileThemeRuntimeState) =>
  createMobileThemeRuntimeOperations(previous, next).map((operation) =>
    operation.kind === "update-text-variables" ? operation.themeName : operation.themeMode
  )

it("tells the runtime only what changed", () => {
  expect(told(null, state)).toEqual([...MOBILE_RUNTIME_THEME_NAMES, "system"])
  expect(told(state, { ...state })).toEqual([])
  expect(told(state, { ...state, baseFontSize: 18 })).toEqual(MOBILE_RUNTIME_THEME_NAMES)
  expect(told(state, { ...state, themeMode: "dark" })).toEqual(["dark"])
  expect(told(state, { ...state, themeAppearance: "dark" })).toEqual([])
})

it("names only themes that the styling runtime is built with", () => {
  const { transformer } = createRequire(import.meta.url)("../../metro.config.js")
  const built = ["light", "dark", ...transformer.uniwind.extraThemes]
  expect(MOBILE_RUNTIME_THEME_NAMES).toEqual(built)
  for (const themeId of MOBILE_THEME_IDS) {
    expect(built).toContain(getMobileUniwindThemeName(themeId, "light"))
    expect(built).toContain(getMobileUniwindThemeName(themeId, "dark"))
  }
})
