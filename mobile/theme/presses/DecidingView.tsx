import { type ComponentRef, useLayoutEffect, useRef } from "react"
import { View, type ViewProps } from "react-native"
import { standsHere } from "./pressGuard"

interface DecidingViewProps extends ViewProps {
  /** False while nothing can be decided here. */
  readonly isDeciding?: boolean
  /** True for a view that appears by itself over something that the user may be about to press. */
  readonly isUnasked?: boolean
}

/**
 * Holds all buttons of one decision, such as those of a card. Give it a key, so that the next decision in the same place is
 * another view: a press that was meant for this one then does not answer the next (see pressGuard.ts).
 */
export function DecidingView({ isDeciding = true, isUnasked = false, ...view }: DecidingViewProps) {
  const ref = useRef<ComponentRef<typeof View>>(null)
  useLayoutEffect(
    () => (isDeciding ? standsHere(ref.current!, isUnasked) : undefined),
    [isDeciding, isUnasked]
  )
  return <View {...view} ref={ref} />
}
