import { requireOptionalNativeModule } from "expo"
import { AppState } from "react-native"

/**
 * The colours that Android derives from the user's wallpaper, by their Material Design 3 roles, each as
 * "#RRGGBBAA". Phones before Android 12 and browsers have none.
 */
export interface SystemColors {
  readonly available: () => boolean
  /** Ask only where `available` says so. */
  readonly palette: (appearance: "light" | "dark") => Readonly<Record<string, string>>
  /** Calls the listener whenever the user may have changed them in the settings, until the returned function is called. */
  readonly subscribe: (listener: () => void) => () => void
}

/** The native part of @expo/ui. Importing the library itself would bring some hundred views along. */
const nativeColors = requireOptionalNativeModule<{
  readonly isDynamicColorAvailable?: boolean
  readonly getMaterialColors: (options: { scheme: "light" | "dark" }) => Record<string, string>
}>("ExpoUI")

export const systemColors: SystemColors = {
  available: () => nativeColors?.isDynamicColorAvailable === true,
  palette: (appearance) => nativeColors?.getMaterialColors({ scheme: appearance }) ?? {},
  subscribe: (listener) => {
    const returned = AppState.addEventListener("change", (state) => {
      if (state === "active") listener()
    })
    const focused = AppState.addEventListener("focus", listener)
    return () => {
      returned.remove()
      focused.remove()
    }
  }
}
