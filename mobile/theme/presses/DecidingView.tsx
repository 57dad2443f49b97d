import { type ComponentRef, useLayoutEffect, useRef } from "react"
import { View, type ViewProps } from "react-native"
import { standsHere } from "./pressGuard"

interface DecidingViewProps extends ViewProps {
  /** False while nothing can be decided here. */
  readonly isDeciding?: boolean
  /** It comes in over something else, while somebody is about to press that. */
  readonly isUnasked?: boolean
}

/**
 * Holds what a press decides, from the first to the last button. Give it a key, so that the next one in the same place is
 * another.
 */
export function DecidingView({ isDeciding = true, isUnasked = false, ...view }: DecidingViewProps) {
  const ref = useRef<ComponentRef<typeof View>>(null)
  useLayoutEffect(
    () => (isDeciding ? standsHere(ref.current!, isUnasked) : undefined),
    [isDeciding, isUnasked]
  )
  return <View {...view} ref={ref} />
}
