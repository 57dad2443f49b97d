import { requireOptionalNativeModule } from "expo"
import { setStatusBarStyle } from "expo-status-bar"
import { setBackgroundColorAsync } from "expo-system-ui"
import { Appearance as SystemAppearance } from "react-native"

export type AppearanceName = "light" | "dark"

export interface Appearance {
  /** The system's appearance, or on a phone the one that `override` has set. */
  readonly current: () => AppearanceName
  /** Calls the listener after every change, until the returned function is called. */
  readonly subscribe: (listener: (appearance: AppearanceName) => void) => () => void
  /** Holds the whole app to one appearance, or with null gives the choice back to the system. */
  readonly override: (appearance: AppearanceName | null) => void
  /** Gives what the system draws around the app (its bars, the window) its colours. `background` is "#rrggbb". */
  readonly apply: (shown: {
    readonly appearance: AppearanceName
    readonly background: string
  }) => Promise<void>
}

/** The native part of expo-navigation-bar. Importing the library itself would delay the first picture. */
const navigationBar = requireOptionalNativeModule<{
  readonly setStyle: (signs: "light" | "dark") => Promise<void>
}>("ExpoNavigationBar")

const nameOf = (scheme: string | null | undefined): AppearanceName => (scheme === "dark" ? "dark" : "light")

export const appearance: Appearance = {
  current: () => nameOf(SystemAppearance.getColorScheme()),
  subscribe: (listener) => {
    const subscription = SystemAppearance.addChangeListener(({ colorScheme }) =>
      listener(nameOf(colorScheme))
    )
    return () => subscription.remove()
  },
  override: (chosen) => SystemAppearance.setColorScheme(chosen ?? "unspecified"),
  apply: async (shown) => {
    const signs = shown.appearance === "dark" ? "light" : "dark"
    setStatusBarStyle(signs)
    await navigationBar?.setStyle(signs)
    await setBackgroundColorAsync(shown.background)
  }
}
