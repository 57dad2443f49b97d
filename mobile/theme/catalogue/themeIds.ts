export const MOBILE_DEFAULT_THEME_ID = "orvel-code"

export const BUILT_IN_THEME_IDS = ["orvel-chat", "grove", "ocean", "ember", "iris"] as const
export type BuiltInThemeId = (typeof BUILT_IN_THEME_IDS)[number]

/** The themes that bring colours of their own. What a user can choose from is `MOBILE_THEME_IDS`. */
export const CATALOGUE_THEME_IDS = [MOBILE_DEFAULT_THEME_ID, ...BUILT_IN_THEME_IDS] as const

/** Ids that a theme made by somebody else must not take. */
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

export const UNPUBLISHABLE_THEME_IDS: ReadonlySet<string> = new Set([
  ...RESERVED_THEME_IDS,
  MOBILE_DEFAULT_THEME_ID
])
