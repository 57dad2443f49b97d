import { useEffect, useState } from "react"
import { ActivityIndicator, Pressable, View } from "react-native"
import { AppText } from "../../theme/text/AppText"
import { ControlPill } from "../../theme/views/ControlPill"
import { elapsedText } from "./durationText"
import type { FloatingWorkingStatus } from "./floatingStatus"

/** What the feed keeps free at its end while the capsule floats there. */
export const FLOATING_WORKING_CONTROL_COVERAGE = 48.5

export interface FloatingWorkingControlProps {
  readonly status: FloatingWorkingStatus | null
  readonly showScrollToEnd: boolean
  readonly onScrollToEnd: () => void
}

const CAPSULE =
  "h-11 max-w-full shrink flex-row items-center gap-2 rounded-full border border-border bg-card px-4 shadow-sm"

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

/** Floats over the end of the feed, above the composer in which it is placed. */
export function FloatingWorkingControl(props: FloatingWorkingControlProps) {
  const { onScrollToEnd, showScrollToEnd, status } = props
  if (status === null && !showScrollToEnd) return null
  return (
    <View
      pointerEvents="box-none"
      className="absolute inset-x-0 bottom-full z-20 mb-1 flex-row items-center justify-center gap-4 px-4"
    >
      {status && <StatusCapsule status={status} />}
      {showScrollToEnd && (
        <ControlPill
          accessibilityLabel="滚动到底部"
          icon="chevron.down"
          className="border border-border bg-card shadow-sm"
          onPress={onScrollToEnd}
        />
      )}
    </View>
  )
}
