import { View } from "react-native"
import type * as Native from "./gestureRoot"

/** The browser needs nothing around what follows a finger. Screen readers jump to what is marked as the main part. */
export const GestureRoot: typeof Native.GestureRoot = ({ children }) => (
  <View role="main" style={{ flex: 1 }}>
    {children}
  </View>
)
