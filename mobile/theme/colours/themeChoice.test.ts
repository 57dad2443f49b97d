import { expect, it } from "vitest"
import {
  createMobileThemeSelectionPatch,
  normalizeMobileThemeId,
  normalizeMobileThemeMode,
  resolveMobileThemeIds
} from "./themeChoice"

it.each([
  [{}, "orvel-code", "orvel-code"],
  [{ themeId: "grove" }, "grove", "grove"],
  [{ themeId: "grove", darkThemeId: "iris" }, "grove", "iris"],
  [{ themeId: "sunset", lightThemeId: "ocean" }, "ocean", "orvel-code"],
  [{ themeId: "grove", lightThemeId: "sunset" }, "orvel-code", "grove"]
])("%j shows %s in light and %s in dark", (preferences, light, dark) => {
  expect(resolveMobileThemeIds(preferences)).toEqual({ light, dark })
})

it.each([
  ["dark", "iris"],
  ["light", "ember"]
] as const)("a choice for light remembers what is on screen in %s", (shown, themeId) => {
  expect(createMobileThemeSelectionPatch({ light: "grove", dark: "iris" }, shown, "light", "ember")).toEqual({
    lightThemeId: "ember",
    darkThemeId: "iris",
    themeId
  })
})

it("takes only ids and modes that it knows", () => {
  const ids = ["material-you", "Grove", "system", "orvel-grove", undefined, 5]
  expect(ids.map(normalizeMobileThemeId)).toEqual(["material-you", ...Array(5).fill("orvel-code")])
  expect(["dark", "auto", undefined].map(normalizeMobileThemeMode)).toEqual(["dark", "system", "system"])
})
