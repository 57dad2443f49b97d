import { useState } from "react"
import { Pressable, View } from "react-native"
import { sendKeysTooltip } from "../../composer/toolbar/sendKeysTooltip"
import { SymbolView } from "../../theme/icons/SymbolView"
import { DecidingView } from "../../theme/presses/DecidingView"
import { useMeaning } from "../../theme/presses/useMeaning"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { stewardInvertedMarkSignalColor, StewardWorkMark } from "../look/StewardWorkMark"
import type { ComposerAction } from "./composerAction"

const SIZE = 38

interface ComposerActionButtonProps {
  readonly action: ComposerAction
  readonly onSend: () => void
  readonly onStop: () => void
  readonly onToggleVoice: () => void
}

/** Sends what was written, stops the answer to it, or listens. */
export function ComposerActionButton({ action, onSend, onStop, onToggleVoice }: ComposerActionButtonProps) {
  const palette = useStewardPalette()
  const { kind, label } = action
  // Typing switches the button between dictation and sending. The lawyer expects that, so both count as the same meaning.
  useMeaning(kind === "speak" || kind === "send" ? "ask" : kind)
  const [faces, setFaces] = useState({ now: kind, before: kind })
  if (faces.now !== kind) setFaces({ now: kind, before: faces.now })
  const isVoice = kind === "speak" || kind === "listening"
  const fill = () => {
    if (kind === "speak") return "transparent"
    return kind === "listening" ? palette.dangerSoft : palette.inkAccent
  }
  const press = () => {
    if (isVoice) onToggleVoice()
    else if (kind === "stop") onStop()
    else onSend()
  }
  const face = () => {
    if (kind === "busy") {
      return (
        <StewardWorkMark
          size={18}
          ringColor={palette.inkAccentFg}
          signalColor={stewardInvertedMarkSignalColor(palette.dark)}
        />
      )
    }
    if (kind === "stop") {
      return <View style={{ width: 12, height: 12, borderRadius: 3, backgroundColor: palette.inkAccentFg }} />
    }
    if (isVoice) {
      const color = kind === "listening" ? palette.danger : palette.fgSecondary
      return <SymbolView name="mic" size={19} tintColor={color} />
    }
    return <SymbolView name="arrow.up" size={18} tintColor={palette.inkAccentFg} />
  }
  return (
    // After a break in the connection, this button may turn into "stop" just as the lawyer sends her question again. If she has
    // just sent one, she may stop its answer at once.
    <DecidingView isDeciding={kind === "stop"} isUnasked={faces.before === "send"}>
      <Pressable
        ref={sendKeysTooltip(kind === "send")}
        accessibilityRole="button"
        accessibilityLabel={label}
        aria-busy={kind === "busy"}
        disabled={kind === "busy"}
        hitSlop={6}
        onPress={press}
        className="items-center justify-center rounded-full active:opacity-70"
        style={{
          width: SIZE,
          height: SIZE,
          backgroundColor: fill(),
          opacity: kind === "busy" ? 0.86 : 1
        }}
      >
        {face()}
      </Pressable>
    </DecidingView>
  )
}
