import { createContext, use } from "react"
import type { ThemeAppearance } from "../catalogue/theme"
import type { AdaptiveColors } from "../colours/adaptiveColors"
import type { SystemColorPalettes } from "../colours/materialYou"
import type { MobileThemeId, MobileThemeIdPair, MobileThemeMode } from "../colours/themeChoice"
import type { MobileThemeVariables } from "../colours/variables"
import type { AppearanceSettings } from "./fontScale"

/** How the app looks right now, and how the user changes that. */
export interface AppearancePreferencesValue {
  readonly appearance: AppearanceSettings
  /** The size of body text on the screen: as chosen for this app, and enlarged as the system enlarges all letters. */
  readonly letterSize: number
  /** The theme of the appearance on screen. */
  readonly themeId: MobileThemeId
  readonly themeIds: MobileThemeIdPair
  readonly themeMode: MobileThemeMode
  readonly themeAppearance: ThemeAppearance
  /** Whether this device has colours of its own to offer, so that "material-you" can be chosen. */
  readonly systemColorsAvailable: boolean
  readonly systemColorsActive: boolean
  readonly materialYouStyleLayoutEnabled: boolean
  readonly materialYouStyleLayoutActive: boolean
  readonly setMaterialYouStyleLayoutEnabled: (enabled: boolean) => void
  readonly themeVariables: MobileThemeVariables
  readonly themeVariablesByAppearance: Readonly<Record<ThemeAppearance, MobileThemeVariables>>
  readonly systemColorPalettes: SystemColorPalettes | null
  /** False until the stored preferences have been read; the defaults show meanwhile. */
  readonly isReady: boolean
  readonly setThemeIdForAppearance: (appearance: ThemeAppearance, themeId: MobileThemeId) => void
  readonly setThemeIdForBothAppearances: (themeId: MobileThemeId) => void
  readonly setThemeMode: (mode: MobileThemeMode) => void
  readonly setBaseFontSize: (size: number) => void
}

export const AppearanceContext = createContext<AppearancePreferencesValue | null>(null)

export const useAppearancePreferences = (): AppearancePreferencesValue => {
  const value = use(AppearanceContext)
  if (!value) throw new Error("useAppearancePreferences must be used within AppearancePreferencesProvider")
  return value
}

export type DrawnColors = MobileThemeVariables & AdaptiveColors

export const DrawnColorsContext = createContext<DrawnColors | null>(null)

/** The colours on screen by name, for what takes a colour and not a class. */
export const useUniwindTheme = (): DrawnColors => {
  const colors = use(DrawnColorsContext)
  if (!colors) throw new Error("useAppearancePreferences must be used within AppearancePreferencesProvider")
  return colors
}

/** Light or dark, for views that are also drawn outside the provider. They get null there. */
export const useOptionalThemeAppearance = (): ThemeAppearance | null =>
  use(AppearanceContext)?.themeAppearance ?? null
