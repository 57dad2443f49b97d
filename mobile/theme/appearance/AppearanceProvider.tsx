import type { ReactNode } from "react"
import { choose, usePreferences } from "../../persistence/preferences/preferencesState"
import { Look } from "./Look"
import { themePreferences, type ThemePreferencesPatch } from "./themePreferences"

const save = (patch: ThemePreferencesPatch) => choose(themePreferences, patch)

/**
 * Gives the whole app the look that the user chose, or that the system has. Text sizes belong to the app
 * as a whole, so only one of these may stand in it.
 */
export function AppearancePreferencesProvider({ children }: { readonly children: ReactNode }) {
  return (
    <Look chosen={usePreferences(themePreferences)} save={save}>
      {children}
    </Look>
  )
}
