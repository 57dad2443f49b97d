import { useEffect, useEffectEvent } from "react"
import { Pressable, View } from "react-native"
import Animated, {
  Extrapolation,
  interpolate,
  type SharedValue,
  useAnimatedStyle,
  useDerivedValue
} from "react-native-reanimated"
import type { MenuPoint } from "../../../platform/screen/contextMenu"
import { SymbolView } from "../../icons/SymbolView"
import { joinClasses } from "../../joinClasses"
import { AppText } from "../../text/AppText"
import { BUTTON_WIDTH, type SwipeAction, type SwipePlan, swipeWidths } from "./swipeRules"

const CIRCLE = 32

/** Further than any row can be moved. */
const BEYOND_REACH = 1e6

interface SwipeButtonProps {
  readonly action: SwipeAction
  /** True for the button next to the row. */
  readonly isFirst: boolean
  readonly offset: SharedValue<number>
  /** How far the row has moved when the button begins to appear, and when all of it is there. */
  readonly entersAt: readonly [number, number]
  readonly panel: number
  /** How far a long swipe moves the row until it presses the first button. Null if it does nothing. */
  readonly commitsAt: number | null
  readonly onPress: (action: SwipeAction, at: MenuPoint) => void
}

const LOOKS = {
  first: { circle: "bg-primary", icon: "accent-primary-foreground" },
  further: { circle: "bg-subtle-strong", icon: "accent-icon" },
  destructive: { circle: "bg-danger", icon: "accent-danger-foreground" }
} as const

function SwipeButton(props: SwipeButtonProps) {
  const { action, commitsAt, entersAt, isFirst, offset, onPress, panel } = props
  const look = LOOKS[action.isDestructive ? "destructive" : isFirst ? "first" : "further"]
  const place = useAnimatedStyle(() => {
    const reveal = Math.max(-offset.value, 0)
    const entry = interpolate(reveal, [...entersAt], [0, 1], Extrapolation.CLAMP)
    const beyond = Math.max(reveal - panel, 0)
    const fade = isFirst ? 0 : interpolate(reveal, [panel, panel + 60], [0, 1], Extrapolation.CLAMP)
    return {
      opacity: entry * (1 - fade),
      transform: [{ translateX: 22 * (1 - entry) - (isFirst ? 0 : beyond) }, { scale: 0.78 + 0.22 * entry }]
    }
  })
  /** How far the row has to move so that letting go presses this button. */
  const pressesAt = isFirst && commitsAt !== null ? commitsAt : BEYOND_REACH
  /** By how much a long swipe has made the circle wider. */
  const stretch = useDerivedValue(() => (pressesAt === BEYOND_REACH ? 0 : Math.max(-offset.value - panel, 0)))
  const circle = useAnimatedStyle(() => ({ width: CIRCLE + stretch.value }))
  const symbol = useAnimatedStyle(() => {
    const share = interpolate(-offset.value, [pressesAt, pressesAt + 20], [0, 0.5], Extrapolation.CLAMP)
    return { transform: [{ translateX: -stretch.value * share }] }
  })
  const name = useAnimatedStyle(() => ({
    opacity: interpolate(-offset.value, [pressesAt - 24, pressesAt], [1, 0], Extrapolation.CLAMP),
    transform: [{ translateX: -stretch.value / 2 }]
  }))
  return (
    <Animated.View style={[{ width: BUTTON_WIDTH, zIndex: isFirst ? 1 : 0 }, place]}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={action.accessibilityLabel}
        onPress={({ nativeEvent: { pageX, pageY } }) => onPress(action, { x: pageX, y: pageY })}
        className="flex-1 items-center justify-center gap-0.5 active:opacity-70"
      >
        <View className="w-8 items-end">
          <Animated.View
            className={joinClasses("items-center justify-center rounded-full", look.circle)}
            style={[{ height: CIRCLE }, circle]}
          >
            <Animated.View style={symbol}>
              <SymbolView name={action.icon} size={15} tintColorClassName={look.icon} />
            </Animated.View>
          </Animated.View>
        </View>
        <Animated.View style={name}>
          <AppText numberOfLines={1} className="text-xs text-foreground-muted">
            {action.label}
          </AppText>
        </Animated.View>
      </Pressable>
    </Animated.View>
  )
}

/** The buttons behind a row that is being swiped. */
export function SwipeButtons({
  listWidth,
  offset,
  onGone,
  onPress,
  plan
}: {
  readonly plan: SwipePlan
  readonly offset: SharedValue<number>
  readonly listWidth: number
  readonly onPress: (action: SwipeAction, at: MenuPoint) => void
  /** Called when the buttons are taken away, for example because a search leaves out their row. */
  readonly onGone: () => void
}) {
  const { commitsAt, panel } = swipeWidths(plan, listWidth)
  const gone = useEffectEvent(onGone)
  useEffect(() => () => gone(), [])
  return (
    <View className="absolute inset-y-0 right-0 flex-row" style={{ width: panel }}>
      {plan.map((action, index) => {
        const after = plan.length - 1 - index
        return (
          <SwipeButton
            key={action.label}
            {...{ action, offset, panel, commitsAt, onPress }}
            isFirst={index === 0}
            entersAt={[8 + 24 * after, 42 + 57 * after]}
          />
        )
      })}
    </View>
  )
}
