import { View, type ViewProps } from "react-native"
import type * as Native from "./gestureRoot"
import { pressByKey, pressLongByKey } from "./pressByKey.web"

/**
 * Keys are heard of before the controls, which keep to themselves what they take; the menu key after those that have a menu
 * of their own. A phone's views have no such events.
 */
const KEYS: ViewProps = { onKeyDownCapture: pressByKey, onContextMenu: pressLongByKey } as object

/** The browser needs nothing around what follows a finger. Screen readers jump to what is marked as the main part. */
export const GestureRoot: typeof Native.GestureRoot = ({ children }) => (
  <View role="main" {...KEYS} style={{ flex: 1 }}>
    {children}
  </View>
)
