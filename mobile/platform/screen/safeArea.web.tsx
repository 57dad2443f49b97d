import type { ComponentProps } from "react"
import { SafeAreaInsetsContext, SafeAreaProvider } from "react-native-safe-area-context"
import type { SafeArea as NativeSafeArea } from "./safeArea"

export { useSafeAreaInsets } from "react-native-safe-area-context"

/**
 * A window has no bars, so its insets are 0. To see a layout as a phone shows it, add the four edges to the
 * address, from the top clockwise: "?insets=47,0,34,0".
 */
const chosenInsets = () => {
  const edges = new URLSearchParams(window.location.search).get("insets")?.split(",").map(Number)
  if (edges?.length !== 4 || !edges.every((edge) => edge >= 0)) return null
  const [top = 0, right = 0, bottom = 0, left = 0] = edges
  return { top, right, bottom, left }
}

const insets = chosenInsets()

export const insetsAtStart = insets ?? { top: 0, right: 0, bottom: 0, left: 0 }

export function SafeArea({ children }: ComponentProps<typeof NativeSafeArea>) {
  return (
    <SafeAreaProvider>
      {insets ? <SafeAreaInsetsContext value={insets}>{children}</SafeAreaInsetsContext> : children}
    </SafeAreaProvider>
  )
}
