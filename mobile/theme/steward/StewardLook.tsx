import type { ReactNode } from "react"
import { DrawnColorsContext, useAppearancePreferences } from "../appearance/appearance"
import { StewardScope } from "./StewardScope"
import { STEWARD_COLORS } from "./stewardTheme"

/**
 * Draws everything inside in the steward's colours and typeface, and the windows that open from there. No theme that the
 * user chooses changes them; light and dark do.
 */
export function StewardLook({ children }: { readonly children: ReactNode }) {
  const { themeAppearance } = useAppearancePreferences()
  return (
    <DrawnColorsContext value={STEWARD_COLORS[themeAppearance]}>
      <StewardScope appearance={themeAppearance}>{children}</StewardScope>
    </DrawnColorsContext>
  )
}
