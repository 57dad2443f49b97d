import { Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useStewardPalette } from "../look/stewardPalette"
import { stewardInvertedMarkSignalColor, StewardWorkMark } from "../look/StewardWorkMark"
import type { ComposerAction } from "./composerAction"

const SIZE = 38

interface ComposerActionButtonProps {
  readonly action: ComposerAction
  readonly onSend: () => void
  readonly onStop: () => void
}

/** Sends what was written, or stops the answer to it. */
export function ComposerActionButton({ action, onSend, onStop }: ComposerActionButtonProps) {
  const palette = useStewardPalette()
  const { kind, label } = action
  const isIdle = kind === "none"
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
    return <SymbolView name="arrow.up" size={18} tintColor={isIdle ? palette.fgMuted : palette.inkAccentFg} />
  }
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      aria-busy={kind === "busy"}
      disabled={kind === "busy" || isIdle}
      hitSlop={6}
      onPress={kind === "stop" ? onStop : onSend}
      className="items-center justify-center rounded-full active:opacity-70"
      style={{
        width: SIZE,
        height: SIZE,
        backgroundColor: isIdle ? palette.cardBtnBg : palette.inkAccent,
        opacity: kind === "busy" ? 0.86 : 1
      }}
    >
      {face()}
    </Pressable>
  )
}
