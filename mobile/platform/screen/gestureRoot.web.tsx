import { View, type ViewProps } from "react-native"
import type * as Native from "./gestureRoot"
import { pressByKey } from "./pressByKey.web"

/** Before the controls themselves, which keep to themselves what they take. A phone's views have no such event. */
const KEYS: ViewProps = { onKeyDownCapture: pressByKey } as object

/** The browser needs nothing around what follows a finger. Screen readers jump to what is marked as the main part. */
export const GestureRoot: typeof Native.GestureRoot = ({ children }) => (
  <View role="main" {...KEYS} style={{ flex: 1 }}>
    {children}
  </View>
)
