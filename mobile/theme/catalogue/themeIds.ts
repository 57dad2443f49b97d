export const MOBILE_DEFAULT_THEME_ID = "orvel-code"

export const BUILT_IN_THEME_IDS = ["orvel-chat", "grove", "ocean", "ember", "iris"] as const
export type BuiltInThemeId = (typeof BUILT_IN_THEME_IDS)[number]

/** The themes that bring colours of their own. What a user can choose from is `MOBILE_THEME_IDS`. */
export const CATALOGUE_THEME_IDS = [MOBILE_DEFAULT_THEME_ID, ...BUILT_IN_THEME_IDS] as const
