import { createRequire } from "node:module"
import { expect, it } from "vitest"
import {
  createMobileThemeRuntimeOperations,
  getMobileUniwindThemeName,
  MOBILE_RUNTIME_THEME_NAMES
} from "./stylingThemes"
import { MOBILE_THEME_IDS } from "./themeChoice"

const state = { baseFontSize: 16, themeAppearance: "light", themeMode: "system" } as const

it("tells the runtime only what changed", () => {
  const kinds = (
    previous: Parameters<typeof createMobileThemeRuntimeOperations>[0],
    next: Parameters<typeof createMobileThemeRuntimeOperations>[1]
  ) =>
    createMobileThemeRuntimeOperations(previous, next).map((operation) =>
      operation.kind === "update-text-variables" ? operation.themeName : operation.themeMode
    )
  expect(kinds(null, state)).toEqual([...MOBILE_RUNTIME_THEME_NAMES, "system"])
  expect(kinds(state, { ...state })).toEqual([])
  expect(kinds(state, { ...state, baseFontSize: 18 })).toEqual(MOBILE_RUNTIME_THEME_NAMES)
  expect(kinds(state, { ...state, themeMode: "dark" })).toEqual(["dark"])
  expect(kinds(state, { ...state, themeAppearance: "dark" })).toEqual([])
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
