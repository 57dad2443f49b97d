import { type ComponentRef, type ReactNode, useEffect, useRef } from "react"
import { View } from "react-native"
import { isAlertNew } from "../../platform/screen/alerts"
import { forgetBefore, guardScreen, isMeant, liftFinger, noteTyping } from "./pressGuard"

/** The outer view is told whenever something is typed in any field, though its type does not know this. */
const typing = { onChange: noteTyping }

/**
 * Put this around everything that can be pressed. It catches touches that were meant for what was there before: see
 * pressGuard.ts.
 */
export function PressGuard({ children }: { readonly children: ReactNode }): ReactNode {
  const ref = useRef<ComponentRef<typeof View>>(null)
  useEffect(() => guardScreen(ref.current!), [])
  return (
    <View
      {...typing}
      ref={ref}
      // A touch that the guard takes reaches no button.
      onStartShouldSetResponderCapture={({ nativeEvent: { pageX, pageY, timestamp }, target }) =>
        isAlertNew() || !isMeant({ x: pageX, y: pageY, target }, timestamp)
      }
      onTouchEnd={({ nativeEvent: { pageX: x, pageY: y } }) => liftFinger({ x, y })}
      // The touch has turned into scrolling.
      onTouchCancel={forgetBefore}
      style={{ flex: 1 }}
    >
      {children}
    </View>
  )
}
