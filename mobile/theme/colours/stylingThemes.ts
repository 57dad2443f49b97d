import { resolveTextScaleVariables, type TextScaleVariables } from "../appearance/fontScale"
import type { ThemeAppearance } from "../catalogue/theme"
import { BUILT_IN_THEME_IDS, type BuiltInThemeId } from "../catalogue/themeIds"
import { MOBILE_DEFAULT_THEME_VARIABLES } from "./defaultVariables"
import { DEFAULT_MOBILE_THEME_ID, type MobileThemeMode } from "./themeChoice"
import { getMobileThemeVariables, type MobileThemeVariables } from "./variables"

export type MobileRuntimeThemeName = ThemeAppearance | `${BuiltInThemeId | "steward"}-${ThemeAppearance}`

/** The themes that the styling runtime is built with; mobile/metro.config.js names the same ones. */
export const MOBILE_RUNTIME_THEME_NAMES: ReadonlyArray<MobileRuntimeThemeName> = [
  "light",
  "dark",
  // Users cannot choose the steward's theme.
  ...([...BUILT_IN_THEME_IDS, "steward"] as const).flatMap((id) => [`${id}-light`, `${id}-dark`] as const)
]

/** The system's colours are laid over the default theme, so both share its runtime themes. */
type PlainThemeId = typeof DEFAULT_MOBILE_THEME_ID | "material-you"
const isPlain = (themeId: string): themeId is PlainThemeId =>
  themeId === DEFAULT_MOBILE_THEME_ID || themeId === "material-you"

export const getMobileUniwindThemeName = <Id extends string>(themeId: Id, appearance: ThemeAppearance) =>
  isPlain(themeId) ? appearance : (`${themeId as Exclude<Id, PlainThemeId>}-${appearance}` as const)

export const getMobileThemeRuntimeVariables = (
  themeId: string,
  appearance: ThemeAppearance
): MobileThemeVariables =>
  isPlain(themeId) ? MOBILE_DEFAULT_THEME_VARIABLES[appearance] : getMobileThemeVariables(themeId, appearance)

/** What the styling runtime and the platform were last told. */
export interface MobileThemeRuntimeState {
  readonly baseFontSize: number
  readonly themeAppearance: ThemeAppearance
  readonly themeMode: MobileThemeMode
}

export type MobileThemeRuntimeOperation =
  | {
      readonly kind: "update-text-variables"
      readonly themeName: MobileRuntimeThemeName
      readonly variables: TextScaleVariables
    }
  | {
      readonly kind: "set-appearance-mode"
      readonly appearance: ThemeAppearance
      readonly themeMode: MobileThemeMode
    }

/**
 * What to tell the styling runtime and the platform: only what differs. Text sizes go to every theme, so that changing the theme
 * later needs no further step; an appearance that follows the system needs none either.
 */
export const createMobileThemeRuntimeOperations = (
  previous: MobileThemeRuntimeState | null,
  next: MobileThemeRuntimeState
): ReadonlyArray<MobileThemeRuntimeOperation> => {
  const operations: Array<MobileThemeRuntimeOperation> = []
  if (previous?.baseFontSize !== next.baseFontSize) {
    const variables = resolveTextScaleVariables(next.baseFontSize)
    for (const themeName of MOBILE_RUNTIME_THEME_NAMES) {
      operations.push({ kind: "update-text-variables", themeName, variables })
    }
  }
  if (previous?.themeMode !== next.themeMode) {
    operations.push({
      kind: "set-appearance-mode",
      appearance: next.themeAppearance,
      themeMode: next.themeMode
    })
  }
  return operations
}
