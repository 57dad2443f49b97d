import { readFileSync } from "node:fs"
import { describe, expect, it } from "vitest"
import { resolveTextScaleVariables } from "../appearance/fontScale"
import { BUILT_IN_THEMES } from "../catalogue/builtInThemes"
import { getThemeColorsForAppearance, THEME_COLOR_ROLES } from "../catalogue/theme"
import { ADAPTIVE_COLORS } from "./adaptiveColors"
import { MOBILE_DEFAULT_THEME_VARIABLES } from "./defaultVariables"
import { contrastRatio } from "./nativeColor"
import { parseHex } from "./oklab"
import { getMobileThemeRuntimeVariables } from "./stylingThemes"
import { MOBILE_THEME_IDS } from "./themeChoice"
import { MOBILE_THEME_VARIABLE_NAMES } from "./variables"

const APPEARANCES = ["light", "dark"] as const
const NATIVE_COLOR = /^(#[0-9a-f]{6}|rgba\(\d{1,3}, \d{1,3}, \d{1,3}, [01](\.\d+)?\))$/

describe.each(MOBILE_THEME_IDS)("the theme %s", (themeId) => {
  it.each(APPEARANCES)("has each of the 80 colours in %s", (appearance) => {
    const variables = getMobileThemeRuntimeVariables(themeId, appearance)
    expect(Object.keys(variables)).toEqual(MOBILE_THEME_VARIABLE_NAMES)
    expect(MOBILE_THEME_VARIABLE_NAMES).toHaveLength(80)
    expect(Object.entries(variables).filter(([, color]) => !NATIVE_COLOR.test(color))).toEqual([])
  })
})

const TEXT_ON_SCREEN = [
  "--color-foreground",
  "--color-foreground-secondary",
  "--color-foreground-muted",
  "--color-danger-foreground",
  "--color-warning-foreground",
  "--color-md-body",
  "--color-md-link"
] as const

it.each(MOBILE_THEME_IDS)("keeps text on the screen legible in %s", (themeId) => {
  for (const appearance of APPEARANCES) {
    const variables = getMobileThemeRuntimeVariables(themeId, appearance)
    const screen = parseHex(variables["--color-screen"])!
    const faint = TEXT_ON_SCREEN.filter((name) => contrastRatio(parseHex(variables[name])!, screen) < 4)
    expect(faint).toEqual([])
  }
})

it("gives every role a colour in every built-in theme", () => {
  for (const theme of BUILT_IN_THEMES) {
    for (const appearance of APPEARANCES) {
      const colors = getThemeColorsForAppearance(theme, appearance)
      expect(Object.keys(colors ?? {}).toSorted()).toEqual(THEME_COLOR_ROLES.toSorted())
    }
  }
})

it("shows a theme without colours for an appearance in its own", () => {
  const { colors } = BUILT_IN_THEMES[0]
  expect(getThemeColorsForAppearance({ appearance: "dark", colors }, "light")).toBeNull()
})

it.each([
  ["orvel-chat", "light", "--color-screen", "#fdf7fd"],
  ["orvel-chat", "light", "--color-sheet", "rgba(253, 247, 253, 0.98)"],
  ["orvel-chat", "light", "--color-composer-panel", "rgba(250, 243, 251, 0.88)"],
  ["orvel-chat", "light", "--color-send", "#db2777"],
  ["orvel-chat", "light", "--color-send-disabled", "rgba(219, 39, 119, 0.35)"],
  ["orvel-chat", "light", "--color-md-user-fence-bg", "rgba(0, 0, 0, 0.16)"],
  ["orvel-chat", "light", "--color-user-bubble-skill-foreground", "#c12269"],
  ["orvel-chat", "dark", "--color-user-bubble-skill-foreground", "#d58bad"],
  ["orvel-chat", "dark", "--color-backdrop", "rgba(0, 0, 0, 0.48)"],
  ["orvel-chat", "light", "--color-md-link", "#db2777"],
  ["grove", "light", "--color-screen", "#f3f7f4"],
  ["grove", "light", "--color-user-bubble-skill-foreground", "#815a0e"],
  ["iris", "light", "--color-user-bubble-skill-foreground", "#a82c87"]
] as const)("%s in %s draws %s in %s", (themeId, appearance, name, expected) => {
  expect(getMobileThemeRuntimeVariables(themeId, appearance)[name]).toBe(expected)
})

it("starts from the stylesheet with the default theme in light and the default text sizes", () => {
  const stylesheet = readFileSync(new URL("../../global.css", import.meta.url), "utf8")
  const declared = [...stylesheet.matchAll(/^ +(--(?:color|text)-[\w-]+): (.+);$/gm)]
  const sizes = Object.entries(resolveTextScaleVariables(16)).map(([name, size]) => [name, `${size}px`])
  expect(Object.fromEntries(declared.map(([, name, value]) => [name, value]))).toEqual({
    ...MOBILE_DEFAULT_THEME_VARIABLES.light,
    ...ADAPTIVE_COLORS.light,
    ...Object.fromEntries(sizes)
  })
})
