import { useAtomValue } from "@effect/atom-react/Hooks"
import { useState } from "react"
import { Pressable, View } from "react-native"
import { sendKeysTooltip } from "../../composer/toolbar/sendKeysTooltip"
import { composerDrafts } from "../../outbox/drafts/composerDrafts"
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
  // After a new start, what was half-written is read a moment later, and turns the microphone into "send". A finger that is on its
  // way to the microphone then sends nothing.
  const areDraftsRead = useAtomValue(composerDrafts.isReadAtom)
  const stage = areDraftsRead ? kind : "unread"
  const [stages, setStages] = useState({ now: stage, before: stage })
  if (stages.now !== stage) setStages({ now: stage, before: stages.now })
  const wasUnread = stages.before === "unread"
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
    <DecidingView
      key={`${areDraftsRead}`}
      isDeciding={kind === "stop" || (kind === "send" && wasUnread)}
      isUnasked={stages.before === "send" || wasUnread}
    >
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
