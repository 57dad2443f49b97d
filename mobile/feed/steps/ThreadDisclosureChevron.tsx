import { View } from "react-native"
import Animated from "react-native-reanimated"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useReduceMotion } from "../../theme/useReduceMotion"

const THREAD_DISCLOSURE_TRANSITION_MS = 180

interface ThreadDisclosureChevronProps {
  readonly expanded: boolean
  readonly collapsedDirection: "right" | "down"
  readonly size: number
}

/** An arrow that turns when its row is opened. */
export function ThreadDisclosureChevron({
  collapsedDirection,
  expanded,
  size
}: ThreadDisclosureChevronProps) {
  const isStill = useReduceMotion()
  const angle = collapsedDirection === "right" ? 90 : 180
  return (
    <Animated.View
      aria-hidden
      pointerEvents="none"
      style={{
        transform: [{ rotate: `${expanded ? angle : 0}deg` }],
        transitionProperty: "transform",
        transitionDuration: isStill ? 0 : THREAD_DISCLOSURE_TRANSITION_MS
      }}
    >
      <SymbolView
        name={`chevron.${collapsedDirection}`}
        size={size}
        tintColorClassName="accent-icon-subtle"
      />
    </Animated.View>
  )
}

/** An arrow on a row whose details open in a sheet. */
export function StepRowChevron() {
  return (
    <View aria-hidden pointerEvents="none">
      <SymbolView name="chevron.right" size={12} tintColorClassName="accent-icon-subtle" />
    </View>
  )
}
