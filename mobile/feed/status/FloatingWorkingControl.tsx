import { useEffect, useState } from "react"
import { ActivityIndicator, Pressable, View } from "react-native"
import Animated, { FadeIn, FadeOut, LinearTransition } from "react-native-reanimated"
import { SymbolView } from "../../theme/icons/SymbolView"
import { AppText } from "../../theme/text/AppText"
import { ControlPill } from "../../theme/views/ControlPill"
import { elapsedText } from "./durationText"
import type { FloatingWorkingStatus } from "./floatingStatus"

/** Room that the feed always keeps free for the capsule. Otherwise the text would move whenever the capsule comes or goes. */
export const FLOATING_WORKING_CONTROL_COVERAGE = 48.5

interface FloatingWorkingControlProps {
  readonly status: FloatingWorkingStatus | null
  readonly showScrollToEnd: boolean
  readonly onScrollToEnd: () => void
}

const CAPSULE =
  "min-h-11 max-w-full shrink flex-row items-center gap-2 rounded-full border border-border bg-card px-4 shadow-sm"

const MOVE = LinearTransition.duration(240)
const COME = FadeIn.duration(180)
const GO = FadeOut.duration(120)

function WorkingDuration({ startedAt }: { readonly startedAt: string }) {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000)
    return () => clearInterval(timer)
  }, [])
  return <Label text={`已运行 ${elapsedText(startedAt, now)}`} />
}

function Label({ text }: { readonly text: string }) {
  return (
    <AppText numberOfLines={1} className="shrink font-orvel-medium text-xs tabular-nums">
      {text}
    </AppText>
  )
}

function StatusCapsule({ status }: { readonly status: FloatingWorkingStatus }) {
  switch (status.kind) {
    case "working":
      return (
        <View className={CAPSULE}>
          <WorkingDuration startedAt={status.startedAt} />
        </View>
      )
    case "compacting":
      return (
        <View className={CAPSULE}>
          <SymbolView name="arrow.down.right.and.arrow.up.left" size={13} tintColorClassName="accent-icon" />
          <Label text="正在整理…" />
        </View>
      )
    case "preparing":
    case "syncing":
      return (
        <View className={CAPSULE}>
          <ActivityIndicator size="small" colorClassName="accent-icon-muted" />
          <Label text={status.label} />
        </View>
      )
    case "connection":
      return (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={status.label}
          accessibilityHint="重新连接电脑"
          onPress={status.onPress}
          className={`${CAPSULE} active:opacity-70`}
        >
          {status.tone === "reconnecting" ? (
            <ActivityIndicator size="small" colorClassName="accent-icon-muted" />
          ) : (
            <View className="h-2 w-2 rounded-full bg-danger-foreground" />
          )}
          <Label text={status.label} />
        </Pressable>
      )
  }
}

/** A capsule with another label is a new one, and fades in. The running time changes within the same capsule. */
const keyOf = (status: FloatingWorkingStatus) => ("label" in status ? status.label : status.kind)

/** Floats over the end of the feed, beside which it is placed. */
export function FloatingWorkingControl(props: FloatingWorkingControlProps) {
  const { onScrollToEnd, showScrollToEnd, status } = props
  return (
    <View
      pointerEvents="box-none"
      className="absolute inset-x-0 bottom-0 z-20 mb-1 flex-row items-center justify-center gap-4 px-4"
    >
      {status && (
        <Animated.View
          key={keyOf(status)}
          layout={MOVE}
          // There is no animation for leaving: a slow phone would show the old capsule beside the new one.
          entering={COME}
          // A capsule that only informs lets presses through to the conversation.
          pointerEvents={status.kind === "connection" ? "auto" : "none"}
          className="shrink"
        >
          <StatusCapsule status={status} />
        </Animated.View>
      )}
      {showScrollToEnd && (
        <Animated.View layout={MOVE} entering={COME} exiting={GO}>
          <ControlPill
            accessibilityLabel="滚动到底部"
            icon="chevron.down"
            className="border border-border bg-card shadow-sm"
            activateOnPressIn
            onPress={onScrollToEnd}
          />
        </Animated.View>
      )}
    </View>
  )
}
