import { type ComponentRef, type ReactNode, useEffect, useRef } from "react"
import { View } from "react-native"
import { forgetBefore, guardScreen, isMeant } from "./pressGuard"

/** Stands around all that can be pressed, and takes the touches that were not meant for what is there. */
export function PressGuard({ children }: { readonly children: ReactNode }): ReactNode {
  const ref = useRef<ComponentRef<typeof View>>(null)
  useEffect(() => guardScreen(ref.current!), [])
  return (
    <View
      ref={ref}
      // What the guard itself takes, no button gets. Lists are moved all the same.
      onStartShouldSetResponderCapture={({ nativeEvent: { pageX, pageY }, target }) =>
        !isMeant({ x: pageX, y: pageY, target })
      }
      // The touch has become a movement of what scrolls.
      onTouchCancel={forgetBefore}
      style={{ flex: 1 }}
    >
      {children}
    </View>
  )
}
