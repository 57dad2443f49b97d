import { useFocusEffect } from "@react-navigation/native"
import { useCallback, useEffect, useRef, useState } from "react"
import { Pressable, View, type ViewStyle } from "react-native"
import Animated, { LinearTransition } from "react-native-reanimated"
import { composeGreeting, displayGreetingName } from "../../account/preferredName"
import { refreshPreferredName, usePreferredName } from "../../account/preferredNameStore"
import { outOfReach } from "../../platform/screen/outOfReach"
import { OrvelWordmark } from "../../theme/brand/OrvelWordmark"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useIsSeen } from "../../theme/navigation/useIsSeen"
import { AppText } from "../../theme/text/AppText"
import { FittingText } from "../../theme/text/FittingText"
import { useNow } from "../../theme/time/useNow"
import { useReduceMotion } from "../../theme/useReduceMotion"
import { GivesWay } from "../../theme/views/GivesWay"
import { useKeyboardHeight } from "../../theme/views/useKeyboardHeight"
import { greetingForHour } from "./homeTexts"

const HOME_HERO_SUBTITLE = "今天想办点什么？"

/** Lets the parts of the page appear one after another, each a little later than the one above it. */
const entering = (delayMs: number, durationMs: number, offset: number) => ({
  animationName: { from: { opacity: 0, transform: [{ translateY: offset }] } },
  animationDuration: durationMs,
  animationDelay: delayMs,
  animationFillMode: "both" as const
})

/** How large the greeting is while something is typed below it. */
const SCALE_WHILE_TYPING = 0.85

/** As long as a keyboard takes to come or go. */
const KEYBOARD_MS = 250
const FOLLOWS_KEYBOARD = LinearTransition.duration(KEYBOARD_MS)

/** The `flexShrink` of what stands below the greeting, so that the greeting is the last to shrink. */
const BEFORE_THE_GREETING = 1000

/** A number that changes each time the screen is seen again. */
const useTimesSeen = (): number => {
  const [times, setTimes] = useState(0)
  const isFirst = useRef(true)
  useFocusEffect(
    useCallback(() => {
      if (isFirst.current) isFirst.current = false
      else setTimes((before) => before + 1)
    }, [])
  )
  return times
}

/** Greets the user, and leads back to the case that was worked on last. Both show only as far as there is room. */
export function HomeHero({
  lastProject
}: {
  readonly lastProject: { readonly title: string; readonly onOpen: () => void } | null
}) {
  const hour = new Date(useNow()).getHours()
  const greeting = composeGreeting(greetingForHour(hour), displayGreetingName(usePreferredName()))
  const isSeen = useIsSeen()
  // The user may have chosen another name at a computer since.
  useEffect(() => {
    if (isSeen) void refreshPreferredName()
  }, [isSeen])
  const isStill = useReduceMotion()
  const [fadingHeight, setFadingHeight] = useState(0)
  const isTyping = useKeyboardHeight() > 0
  const enter = (...timing: Parameters<typeof entering>) => (isStill ? null : entering(...timing))
  const whileTyping = (style: ViewStyle) => ({
    ...(isTyping && style),
    transitionProperty: ["opacity" as const, "transform" as const],
    transitionDuration: isStill ? 0 : KEYBOARD_MS
  })
  return (
    <View key={useTimesSeen()} className="min-h-0 w-full shrink px-6">
      <Animated.View layout={FOLLOWS_KEYBOARD} className="min-h-0 shrink">
        <Animated.View
          className="min-h-0 shrink"
          // While something is typed, the greeting stands in the middle of what can still be seen.
          style={whileTyping({
            transform: [{ translateY: fadingHeight / 2 }, { scale: SCALE_WHILE_TYPING }]
          })}
        >
          <GivesWay>
            <View className="items-center pb-1">
              {/* Screen readers begin with the greeting. */}
              <Animated.View {...outOfReach(true)} style={enter(0, 420, 6)}>
                <OrvelWordmark height={44} />
              </Animated.View>
              <Animated.View className="mt-4 w-full" style={enter(60, 320, 6)}>
                <FittingText
                  accessibilityRole="header"
                  aria-level={1}
                  numberOfLines={1}
                  minimumFontScale={0.85}
                  maxFontSizeMultiplier={1.5}
                  className="text-center font-orvel-semibold text-2xl"
                >
                  {greeting}
                </FittingText>
              </Animated.View>
            </View>
          </GivesWay>
        </Animated.View>
      </Animated.View>
      <Animated.View
        {...outOfReach(isTyping)}
        layout={FOLLOWS_KEYBOARD}
        onLayout={({ nativeEvent }) => setFadingHeight(nativeEvent.layout.height)}
        style={[{ flexShrink: BEFORE_THE_GREETING, minHeight: 0 }, whileTyping({ opacity: 0 })]}
      >
        <GivesWay>
          <View className="items-center pb-6">
            <Animated.View style={enter(140, 280, 4)}>
              <AppText className="text-center text-base text-foreground-muted">{HOME_HERO_SUBTITLE}</AppText>
            </Animated.View>
            {/* The last case has its place before it is known, so that nothing above it moves when it comes. */}
            <View className="mt-5 min-h-11 max-w-[320px]">
              {lastProject && (
                <Animated.View style={enter(200, 250, 6)}>
                  <Pressable
                    accessibilityRole="button"
                    accessibilityLabel={`打开案件 ${lastProject.title}`}
                    onPress={lastProject.onOpen}
                    className="min-h-11 flex-row items-center gap-1.5 active:opacity-60"
                  >
                    <AppText className="shrink-0 text-xs text-foreground-muted">上次停在</AppText>
                    <AppText numberOfLines={2} className="shrink font-orvel-medium text-xs">
                      {lastProject.title}
                    </AppText>
                    <SymbolView name="arrow.right" size={14} tintColorClassName="accent-icon-muted" />
                  </Pressable>
                </Animated.View>
              )}
            </View>
          </View>
        </GivesWay>
      </Animated.View>
    </View>
  )
}
