import type { ReactNode } from "react"
import { initialWindowMetrics, SafeAreaProvider } from "react-native-safe-area-context"

export { useSafeAreaInsets } from "react-native-safe-area-context"

/** The insets for what is drawn before the system has measured the screen. */
export const insetsAtStart = initialWindowMetrics?.insets ?? { top: 0, right: 0, bottom: 0, left: 0 }

/** Tells everything inside how much of each edge the system's bars and the camera take. */
export function SafeArea({ children }: { readonly children: ReactNode }) {
  // Without these first measures, nothing is drawn until the system has measured the screen.
  return <SafeAreaProvider initialMetrics={initialWindowMetrics}>{children}</SafeAreaProvider>
}
