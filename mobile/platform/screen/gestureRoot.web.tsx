import { View, type ViewProps } from "react-native"
import { copyPart } from "../exchange/copyPart.web"
import type * as Native from "./gestureRoot"
import { pressByKey, pressLongByKey } from "./pressByKey.web"

/**
 * Keys are handled before they reach the controls, which do not pass on those that they use. The menu key is handled after
 * controls that have a menu of their own. The types lack both events, because phones do not have them.
 */
const KEYS: ViewProps = { onKeyDownCapture: pressByKey, onContextMenu: pressLongByKey } as object

document.addEventListener("copy", copyPart)

/** Browsers need no wrapper for gestures. The role "main" lets screen readers jump here. */
export const GestureRoot: typeof Native.GestureRoot = ({ children }) => (
  <View role="main" {...KEYS} style={{ flex: 1 }}>
    {children}
  </View>
)
