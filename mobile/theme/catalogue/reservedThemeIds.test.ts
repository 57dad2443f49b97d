import { expect, it } from "vitest"
import { RESERVED_THEME_IDS, UNPUBLISHABLE_THEME_IDS } from "./reservedThemeIds"

it.each([
  ["an appearance", "dark", true, true],
  ["a theme of the app", "grove", true, true],
  ["one of an earlier version", "orvel-grove", true, true],
  ["the default theme", "orvel-code", false, true],
  ["any other", "harbour", false, false]
])("%s", (_, id, isReserved, isUnpublishable) => {
  expect([RESERVED_THEME_IDS.has(id), UNPUBLISHABLE_THEME_IDS.has(id)]).toEqual([isReserved, isUnpublishable])
})
