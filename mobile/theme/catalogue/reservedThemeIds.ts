import { BUILT_IN_THEME_IDS, MOBILE_DEFAULT_THEME_ID } from "./themeIds"

/** Ids that mean something already, and that no theme from elsewhere may take. Some are those of earlier versions. */
export const RESERVED_THEME_IDS: ReadonlySet<string> = new Set([
  "system",
  "light",
  "dark",
  ...BUILT_IN_THEME_IDS,
  "orvel-chat-dark",
  "orvel-grove",
  "orvel-ocean",
  "orvel-ember",
  "orvel-iris"
])

/** On this device, a theme may take the id of the default one. It must not be published under that id. */
export const UNPUBLISHABLE_THEME_IDS: ReadonlySet<string> = new Set([
  ...RESERVED_THEME_IDS,
  MOBILE_DEFAULT_THEME_ID
])
