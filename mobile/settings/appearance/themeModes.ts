import type { MobileThemeMode } from "../../theme/colours/themeChoice"

/** The modes, in the order in which they are offered. */
export const THEME_MODE_CHOICES: ReadonlyArray<{ readonly value: MobileThemeMode; readonly label: string }> =
  [
    { value: "system", label: "跟随系统" },
    { value: "light", label: "浅色" },
    { value: "dark", label: "深色" }
  ]
