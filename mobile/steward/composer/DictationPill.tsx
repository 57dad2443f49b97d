import { useEffect, useState } from "react"
import { Pressable, View } from "react-native"
import { formatRecordingTimer } from "../../capture/captureTimes"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { StewardText } from "../look/StewardText"
import { StewardWorkMark } from "../look/StewardWorkMark"
import type { StewardVoicePhase } from "./dictation"

const TICK_MS = 250

function Listening({ startedAt }: { readonly startedAt: number }) {
  const palette = useStewardPalette()
  const [now, setNow] = useState(startedAt)
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), TICK_MS)
    return () => clearInterval(timer)
  }, [])
  return (
    <>
      <View style={{ width: 8, height: 8, borderRadius: 4, backgroundColor: palette.danger }} />
      <StewardText size={14} weight="medium" tabular style={{ flex: 1 }}>
        正在听 {formatRecordingTimer(now - startedAt)}
      </StewardText>
    </>
  )
}

interface DictationPillProps {
  readonly phase: StewardVoicePhase
  readonly onCancel: () => void
  readonly onFinish: () => void
}

/** Shows that the app is recording, or that the speech is being written down. */
export function DictationPill({ onCancel, onFinish, phase }: DictationPillProps) {
  const palette = useStewardPalette()
  if (phase.kind === "idle") return null
  return (
    <View
      accessibilityLiveRegion="polite"
      className="min-h-[52px] flex-row items-center gap-2.5"
      style={{
        paddingLeft: 16,
        paddingRight: 4,
        borderRadius: VESKORA_RADIUS["4xl"],
        borderWidth: 1,
        borderColor: palette.composerBorder,
        backgroundColor: palette.composerBg
      }}
    >
      {phase.kind === "transcribing" ? (
        <>
          <StewardWorkMark size={16} />
          <StewardText size={14} color="fgSecondary">
            电脑正在转写文字…
          </StewardText>
        </>
      ) : (
        <>
          <Listening startedAt={phase.startedAt} />
          <Pressable
            accessibilityRole="button"
            onPress={onCancel}
            className="min-h-11 min-w-11 items-center justify-center px-2 active:opacity-60"
          >
            <StewardText size={14} color="fgSecondary">
              取消
            </StewardText>
          </Pressable>
          <Pressable
            accessibilityRole="button"
            onPress={onFinish}
            className="min-h-11 items-center justify-center rounded-full px-4 active:opacity-70"
            style={{ backgroundColor: palette.inkAccent }}
          >
            <StewardText size={14} weight="semibold" color="inkAccentFg">
              完成转写
            </StewardText>
          </Pressable>
        </>
      )}
    </View>
  )
}
