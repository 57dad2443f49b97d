import { DarkTheme, DefaultTheme, type Theme } from "@react-navigation/native"
import { useAppearancePreferences } from "../theme/appearance/appearance"

/** What the navigation itself draws, between and behind the screens, in the colours of the user's theme. */
export const useMobileNavigationTheme = (): Theme => {
  const { themeAppearance, themeVariables } = useAppearancePreferences()
  return {
    ...(themeAppearance === "dark" ? DarkTheme : DefaultTheme),
    colors: {
      primary: themeVariables["--color-primary"],
      background: themeVariables["--color-screen"],
      card: themeVariables["--color-sheet-solid"],
      text: themeVariables["--color-foreground"],
      border: themeVariables["--color-header-border"],
      notification: themeVariables["--color-danger-foreground"]
    }
  }
}
