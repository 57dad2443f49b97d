import { useEffect, useState } from "react"
import { Pressable, View } from "react-native"
import Animated, { FadeIn, FadeOut } from "react-native-reanimated"
import { CAPSULE_HEIGHT } from "../../frame/capture/capsulePlace"
import {
  type CaptureNotice,
  type CapturePhase,
  stopCapture,
  useCaptureLevel,
  useCaptureState
} from "../../frame/capture/captureState"
import { GlassSurface } from "../../theme/glass/GlassSurface"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { SpokenAlert } from "../../theme/views/SpokenAlert"
import { formatRecordingTimer } from "../captureTimes"

/** How much each bar follows the voice. */
const WAVE = [0.55, 0.8, 1, 0.7, 0.9, 0.6, 1, 0.75, 0.5, 0.85]

const BAR = { least: 5, most: 20 }

function Wave() {
  const level = useCaptureLevel()
  return (
    <View className="h-[22px] flex-row items-center gap-[2.5px]">
      {WAVE.map((weight, index) => (
        <View
          key={index}
          className="w-[2.5px] rounded-full bg-foreground"
          style={{ height: BAR.least + (BAR.most - BAR.least) * level * weight }}
        />
      ))}
    </View>
  )
}

const PULSE = {
  animationName: { from: { opacity: 1 }, to: { opacity: 0.35 } },
  animationDuration: 600,
  animationIterationCount: "infinite",
  animationDirection: "alternate"
} as const

const TICK_MS = 500

function Timer({ startedAt }: { readonly startedAt: number }) {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), TICK_MS)
    return () => clearInterval(timer)
  }, [])
  return (
    <AppText className="font-orvel-medium text-sm tabular-nums text-foreground-muted">
      {formatRecordingTimer(now - startedAt)}
    </AppText>
  )
}

function Recording({ phase }: { readonly phase: Exclude<CapturePhase, { readonly kind: "idle" }> }) {
  return (
    <>
      <Animated.View className="h-2 w-2 rounded-full bg-danger-foreground" style={PULSE} />
      <AppText accessibilityLiveRegion="polite" className="font-orvel-medium text-sm">
        正在记
      </AppText>
      {phase.kind === "recording" && <Timer startedAt={phase.startedAt} />}
      <View className="flex-1" />
      <Wave />
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="停下"
        hitSlop={6}
        onPress={stopCapture}
        className="h-11 w-11 items-center justify-center rounded-full bg-foreground active:opacity-70"
      >
        <SymbolView name="stop.fill" size={16} tintColorClassName="accent-screen" />
      </Pressable>
    </>
  )
}

function Notice({ notice: { text, tone } }: { readonly notice: CaptureNotice }) {
  const isBad = tone === "error"
  return (
    <>
      <SymbolView
        name={isBad ? "exclamationmark.triangle" : "checkmark"}
        size={16}
        tintColorClassName={isBad ? "accent-danger-foreground" : "accent-foreground"}
      />
      {/* With a margin of its own, the text would show a part of its third line there. */}
      <View className="min-w-0 flex-1 py-2">
        <AppText accessibilityRole="alert" numberOfLines={2} className="font-orvel-medium text-sm">
          {text}
        </AppText>
      </View>
      <SpokenAlert text={text} />
    </>
  )
}

/** The note that is being spoken, with a button to end it, or the latest notice about a note. */
export function CaptureAccessory({ growsUp }: { readonly growsUp: boolean }) {
  const { notice, phase } = useCaptureState()
  const isRecording = phase.kind !== "idle"
  if (!isRecording && notice === null) return null
  return (
    // The old content fades out while the new one fades in.
    <Animated.View
      className={joinClasses("absolute inset-x-0", growsUp ? "bottom-0" : "top-0")}
      key={isRecording ? "recording" : notice?.id}
      pointerEvents={isRecording ? "auto" : "none"}
      entering={FadeIn.duration(180)}
      exiting={FadeOut.duration(isRecording ? 120 : 160)}
    >
      <GlassSurface style={{ borderRadius: CAPSULE_HEIGHT / 2 }}>
        <View className="flex-row items-center gap-2.5 pr-[3px] pl-4" style={{ minHeight: CAPSULE_HEIGHT }}>
          {isRecording ? <Recording phase={phase} /> : notice && <Notice notice={notice} />}
        </View>
      </GlassSurface>
    </Animated.View>
  )
}
