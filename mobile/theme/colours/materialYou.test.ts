import { expect, it } from "vitest"
import { MOBILE_DEFAULT_THEME_VARIABLES } from "./defaultVariables"
import {
  materialYouPaletteToMobileThemeVariables,
  SYSTEM_COLOR_ROLES,
  type SystemColorPalette
} from "./materialYou"
import { linearChannel, parseHex } from "./oklab"

const palette = {
  ...(Object.fromEntries(SYSTEM_COLOR_ROLES.map((role) => [role, "#AbCdEf"])) as SystemColorPalette),
  primary: "#3366CCFF",
  onPrimary: "#FFFFFFFF",
  inversePrimary: "#aac7ff80",
  onSurfaceVariant: "#44474eff",
  outline: "rgb(1, 2, 3)"
}

/** CIE lightness, which is what a tone fixes. */
const lightness = (color: string) => {
  const [red, green, blue] = parseHex(color.slice(0, 7))!
  const y = 0.2126 * linearChannel(red) + 0.7152 * linearChannel(green) + 0.0722 * linearChannel(blue)
  return 116 * Math.cbrt(y) - 16
}

it("draws with the system's colours in light", () => {
  const base = MOBILE_DEFAULT_THEME_VARIABLES.light
  const variables = materialYouPaletteToMobileThemeVariables(palette, "light", base)
  expect(variables).toMatchObject({
    "--color-screen": "#AbCdEf",
    "--color-sheet": "#AbCdEfFA",
    "--color-user-bubble": "#3366CCFF",
    "--color-user-bubble-foreground": "#FFFFFFFF",
    "--color-user-bubble-foreground-muted": "#FFFFFFC7",
    "--color-md-blockquote-border": "#3366CC42",
    "--color-input-border": "rgb(1, 2, 3)",
    "--color-send": base["--color-send"],
    "--color-warning": base["--color-warning"]
  })
  expect(Object.keys(variables)).toEqual(Object.keys(base))
  expect(lightness(variables["--color-md-body"])).toBeCloseTo(10, 0)
})

it("takes the user's bubble in dark from the inverse colour, at tones that read on each other", () => {
  const variables = materialYouPaletteToMobileThemeVariables(
    palette,
    "dark",
    MOBILE_DEFAULT_THEME_VARIABLES.dark
  )
  expect(variables["--color-user-bubble"]).toMatch(/^#[0-9A-F]{6}FF$/)
  expect(lightness(variables["--color-user-bubble"])).toBeCloseTo(30, 0)
  expect(lightness(variables["--color-user-bubble-foreground"])).toBeCloseTo(90, 0)
  expect(variables["--color-md-user-code-bg"]).toBe(
    `${variables["--color-user-bubble-foreground"].slice(0, 7)}2E`
  )
})
