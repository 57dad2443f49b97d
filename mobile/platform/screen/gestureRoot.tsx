import type { ReactNode } from "react"
import { GestureHandlerRootView } from "react-native-gesture-handler"

/** Put this around everything that follows a finger. */
export function GestureRoot({ children }: { readonly children: ReactNode }) {
  return <GestureHandlerRootView style={{ flex: 1 }}>{children}</GestureHandlerRootView>
}
