import { useAtomSet, useAtomValue } from "@effect/atom-react/Hooks"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import type { ReactNode } from "react"
import { mobilePreferencesAtom, updateMobilePreferencesAtom } from "../persistence/preferencesState"
import { normalizeMobileThemeMode, resolveMobileThemeIds } from "./colours/themeChoice"
import { resolveAppearancePreferences } from "./fontScale"
import { Look } from "./Look"

/**
 * Gives the whole app the look that the user chose, or that the system has. Text sizes belong to the app
 * as a whole, so only one of these may stand in it.
 */
export function AppearancePreferencesProvider({ children }: { readonly children: ReactNode }) {
  const preferences = AsyncResult.getOrElse(useAtomValue(mobilePreferencesAtom), () => null)
  const { light, dark } = resolveMobileThemeIds(preferences ?? {})
  return (
    <Look
      baseFontSize={resolveAppearancePreferences(preferences).baseFontSize}
      themeMode={normalizeMobileThemeMode(preferences?.themeMode)}
      light={light}
      dark={dark}
      layoutEnabled={preferences?.materialYouStyleLayoutEnabled ?? false}
      isReady={preferences !== null}
      save={useAtomSet(updateMobilePreferencesAtom)}
    >
      {children}
    </Look>
  )
}
