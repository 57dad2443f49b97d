import { beforeEach, expect, it } from "vitest"
import { MOBILE_RUNTIME_THEME_NAMES } from "../colours/stylingThemes"
import type { MobileThemeRuntimeOperation, MobileThemeRuntimeState } from "../colours/stylingThemes"
import { AppearanceControl } from "./appearanceControl"

const start: MobileThemeRuntimeState = { baseFontSize: 16, themeAppearance: "light", themeMode: "light" }

let told: Array<MobileThemeRuntimeOperation>
let control: AppearanceControl

beforeEach(() => {
  told = []
  let overridden = true
  control = new AppearanceControl({
    carryOut: (operation) => {
      told.push(operation)
      if (operation.kind === "set-appearance-mode") overridden = operation.themeMode !== "system"
    },
    systemAppearance: () => (overridden ? "light" : "dark")
  })
  control.drawn(start, { light: "grove", dark: "iris" })
  told = []
})

it("keeps both of two choices made before the next drawing", () => {
  control.chooseTheme("light", "light", "ember")
  expect(control.chooseTheme("light", "dark", "ocean")).toEqual({
    lightThemeId: "ember",
    darkThemeId: "ocean",
    themeId: "ember"
  })
  control.chooseThemeForBoth("iris")
  expect(control.chooseTheme("dark", "light", "grove")).toMatchObject({
    darkThemeId: "iris",
    themeId: "iris"
  })
})

it("tells a mode once, and not again when it is drawn", () => {
  control.chooseMode(start, "dark")
  control.drawn({ ...start, themeAppearance: "dark", themeMode: "dark" }, { light: "grove", dark: "iris" })
  expect(told).toEqual([{ kind: "set-appearance-mode", appearance: "dark", themeMode: "dark" }])
})

it("gives the screen back to the system before it asks what the system shows", () => {
  control.chooseMode(start, "system")
  control.drawn({ ...start, themeAppearance: "dark", themeMode: "system" }, { light: "grove", dark: "iris" })
  expect(told).toEqual([{ kind: "set-appearance-mode", appearance: "light", themeMode: "system" }])
})

it("takes a text size back that could not be saved", () => {
  control.chooseBaseFontSize(start, 22)
  control.chooseBaseFontSize(start, 22)
  control.drawn(start, { light: "grove", dark: "iris" })
  const sizes = told.map(
    (operation) => operation.kind === "update-text-variables" && operation.variables["--text-base"]
  )
  expect(sizes).toEqual([22, 16].flatMap((size) => MOBILE_RUNTIME_THEME_NAMES.map(() => size)))
})
