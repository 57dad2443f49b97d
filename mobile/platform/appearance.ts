import { setStatusBarStyle } from "expo-status-bar"
import { setBackgroundColorAsync } from "expo-system-ui"
import { Appearance as SystemAppearance } from "react-native"

export type AppearanceName = "light" | "dark"

export interface Appearance {
  /** What the system asks for; after `apply` without `follow`, what was applied. */
  readonly current: () => AppearanceName
  /** Calls the listener after every change; the result ends that. */
  readonly subscribe: (listener: (appearance: AppearanceName) => void) => () => void
  /**
   * Makes what the system draws around the app (status bar, window behind the keyboard, alerts) match it.
   * `background` is a colour as "#rrggbb". `follow` says that the user left the choice to the system.
   */
  readonly apply: (shown: {
    readonly appearance: AppearanceName
    readonly background: string
    readonly follow: boolean
  }) => Promise<void>
}

const nameOf = (scheme: string | null | undefined): AppearanceName => (scheme === "dark" ? "dark" : "light")

export const appearance: Appearance = {
  current: () => nameOf(SystemAppearance.getColorScheme()),
  subscribe: (listener) => {
    const subscription = SystemAppearance.addChangeListener(({ colorScheme }) =>
      listener(nameOf(colorScheme))
    )
    return () => subscription.remove()
  },
  apply: async (shown) => {
    SystemAppearance.setColorScheme(shown.follow ? "unspecified" : shown.appearance)
    setStatusBarStyle(shown.appearance === "dark" ? "light" : "dark")
    await setBackgroundColorAsync(shown.background)
  }
}
