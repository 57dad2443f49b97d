import type { MobileThemeMode } from "../../theme/colours/themeChoice"

/** In the order in which they are offered. */
export const THEME_MODE_CHOICES: ReadonlyArray<{ readonly mode: MobileThemeMode; readonly label: string }> = [
  { mode: "system", label: "跟随系统" },
  { mode: "light", label: "浅色" },
  { mode: "dark", label: "深色" }
]
