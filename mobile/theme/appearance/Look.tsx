import {
  startTransition,
  useEffect,
  useLayoutEffect,
  useState,
  useSyncExternalStore,
  type ReactNode
} from "react"
import { Dimensions, PixelRatio } from "react-native"
import { appearance as systemAppearance } from "../../platform/screen/appearance"
import { systemColors } from "../../platform/screen/systemColors"
import type { ThemeAppearance } from "../catalogue/theme"
import { ADAPTIVE_COLORS } from "../colours/adaptiveColors"
import { materialYouPaletteToMobileThemeVariables, type SystemColorPalettes } from "../colours/materialYou"
import {
  getMobileThemeRuntimeVariables,
  getMobileUniwindThemeName,
  type MobileThemeRuntimeOperation,
  type MobileThemeRuntimeState
} from "../colours/stylingThemes"
import { isSystemColorsAvailable, readSystemColorPalettes } from "../colours/systemPalettes"
import { type MobileThemeId, normalizeMobileThemeMode, resolveMobileThemeIds } from "../colours/themeChoice"
import type { MobileThemeVariables } from "../colours/variables"
import { AppearanceContext, DrawnColorsContext, type AppearancePreferencesValue } from "./appearance"
import { AppearanceControl } from "./appearanceControl"
import { resolveAppearancePreferences } from "./fontScale"
import { ThemeScope, updateTextSizes } from "./stylingRuntime"
import type { ThemePreferences, ThemePreferencesPatch } from "./themePreferences"

/** The phone's own colours, read again whenever the user may have changed them. */
const useSystemColorPalettes = (): SystemColorPalettes | null => {
  const [palettes, setPalettes] = useState(readSystemColorPalettes)
  useEffect(() => {
    if (!isSystemColorsAvailable) return
    return systemColors.subscribe(() => {
      const next = readSystemColorPalettes()
      setPalettes((kept) => (JSON.stringify(next) === JSON.stringify(kept) ? kept : next))
    })
  }, [])
  return palettes
}

const onDimensions = (listener: () => void) => {
  const subscription = Dimensions.addEventListener("change", listener)
  return () => subscription.remove()
}

const variablesOf = (
  themeId: MobileThemeId,
  appearance: ThemeAppearance,
  palettes: SystemColorPalettes | null
): MobileThemeVariables => {
  const base = getMobileThemeRuntimeVariables(themeId, appearance)
  return themeId === "material-you" && palettes
    ? materialYouPaletteToMobileThemeVariables(palettes[appearance], appearance, base)
    : base
}

const carryOut = (operation: MobileThemeRuntimeOperation) =>
  operation.kind === "update-text-variables"
    ? updateTextSizes(operation.themeName, operation.variables)
    : systemAppearance.override(operation.themeMode === "system" ? null : operation.appearance)

/**
 * Gives everything inside the same look. Reads each value that the look depends on by itself, so that the views are drawn anew
 * only when the look changes.
 */
export function Look({
  chosen,
  save,
  children
}: {
  /** The look that the user chose. Null until it has been read. */
  readonly chosen: ThemePreferences | null
  readonly save: (patch: ThemePreferencesPatch) => void
  readonly children: ReactNode
}) {
  const { baseFontSize } = resolveAppearancePreferences(chosen)
  const themeMode = normalizeMobileThemeMode(chosen?.themeMode)
  const themeIds = resolveMobileThemeIds(chosen ?? {})
  const layoutEnabled = chosen?.materialYouStyleLayoutEnabled ?? false
  const system = useSyncExternalStore(systemAppearance.subscribe, systemAppearance.current)
  const systemColorPalettes = useSystemColorPalettes()
  // `useWindowDimensions` would also draw the app anew whenever the window changes its size. The font scale hardly ever changes.
  const systemFontScale = useSyncExternalStore(onDimensions, PixelRatio.getFontScale)

  const themeAppearance = themeMode === "system" ? system : themeMode
  const themeId = themeIds[themeAppearance]
  const themeName = getMobileUniwindThemeName(themeId, themeAppearance)
  const lightVariables = variablesOf(themeIds.light, "light", systemColorPalettes)
  const darkVariables = variablesOf(themeIds.dark, "dark", systemColorPalettes)
  const themeVariables = themeAppearance === "dark" ? darkVariables : lightVariables
  const drawnColors = { ...themeVariables, ...ADAPTIVE_COLORS[themeAppearance] }

  const runtimeState: MobileThemeRuntimeState = { baseFontSize, themeAppearance, themeMode }
  const [control] = useState(
    () => new AppearanceControl({ carryOut, systemAppearance: systemAppearance.current })
  )

  // This effect has no dependencies on purpose: it also has to run when a choice that could not be saved was taken back.
  useLayoutEffect(() => control.drawn(runtimeState, themeIds))
  const background = themeVariables["--color-status-bar"]
  useLayoutEffect(() => {
    systemAppearance
      .apply({ appearance: themeAppearance, background: background.slice(0, 7) })
      .catch((error: unknown) => console.warn("The system's bars could not take the app's colours.", error))
  }, [themeAppearance, background])

  const value: AppearancePreferencesValue = {
    appearance: { baseFontSize },
    letterSize: baseFontSize * systemFontScale,
    themeId,
    themeIds,
    themeMode,
    themeAppearance,
    systemColorsAvailable: isSystemColorsAvailable,
    systemColorsActive: isSystemColorsAvailable && themeId === "material-you",
    materialYouStyleLayoutEnabled: layoutEnabled,
    materialYouStyleLayoutActive: layoutEnabled,
    setMaterialYouStyleLayoutEnabled: (enabled) =>
      startTransition(() => save({ materialYouStyleLayoutEnabled: enabled })),
    themeVariables,
    themeVariablesByAppearance: { light: lightVariables, dark: darkVariables },
    systemColorPalettes,
    isReady: chosen !== null,
    setThemeIdForAppearance: (appearance, id) => save(control.chooseTheme(themeAppearance, appearance, id)),
    setThemeIdForBothAppearances: (id) => save(control.chooseThemeForBoth(id)),
    setThemeMode: (mode) => {
      control.chooseMode(runtimeState, mode)
      save({ themeMode: mode })
    },
    setBaseFontSize: (size) => {
      control.chooseBaseFontSize(runtimeState, size)
      startTransition(() => save({ baseFontSize: size }))
    }
  }

  return (
    <AppearanceContext value={value}>
      <DrawnColorsContext value={drawnColors}>
        <ThemeScope themeName={themeName} colors={drawnColors}>
          {children}
        </ThemeScope>
      </DrawnColorsContext>
    </AppearanceContext>
  )
}
