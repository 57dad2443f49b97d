import { View } from "react-native"
import type * as Native from "./gestureRoot"

/** The browser needs nothing around what follows a finger. */
export const GestureRoot: typeof Native.GestureRoot = ({ children }) => (
  <View style={{ flex: 1 }}>{children}</View>
)
