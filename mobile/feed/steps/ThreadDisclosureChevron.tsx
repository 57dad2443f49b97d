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

/** Turns when what it stands for is opened. */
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

/** Says that a press opens more elsewhere. */
export function StepRowChevron() {
  return (
    <View aria-hidden pointerEvents="none">
      <SymbolView name="chevron.right" size={12} tintColorClassName="accent-icon-subtle" />
    </View>
  )
}
