import { Pressable, View } from "react-native"
import { type StewardColor, useStewardPalette } from "../../theme/steward/stewardPalette"
import { StewardText } from "../look/StewardText"

const LOOKS = {
  ink: ["inkAccent", "inkAccentFg"],
  signal: ["signalSoft", "signal"],
  muted: ["cardBtnBg", "fgMuted"],
  plain: ["cardBtnBg", "fgSecondary"]
} as const satisfies Readonly<Record<string, readonly [StewardColor, StewardColor]>>

interface RowPillProps {
  readonly label: string
  readonly look: keyof typeof LOOKS
}

/** A label that shows the state of the thing in its row. */
export function RowPill({ label, look }: RowPillProps) {
  const palette = useStewardPalette()
  const [fill, text] = LOOKS[look]
  return (
    <View
      className="min-h-[30px] shrink-0 items-center justify-center rounded-full px-3 py-1"
      style={{ backgroundColor: palette[fill] }}
    >
      <StewardText size={12.5} weight="semibold" color={text} numberOfLines={1}>
        {label}
      </StewardText>
    </View>
  )
}

interface RowButtonProps extends RowPillProps {
  readonly accessibilityLabel: string
  /** For a toggle: whether it is on. */
  readonly isOn?: boolean
  readonly disabled: boolean
  readonly onPress: () => void
}

/** A `RowPill` that can be pressed, also a little above and below it. */
export function RowButton({ accessibilityLabel, disabled, isOn, onPress, ...pill }: RowButtonProps) {
  return (
    <Pressable
      accessibilityRole={isOn === undefined ? "button" : "switch"}
      accessibilityLabel={accessibilityLabel}
      {...(isOn !== undefined && { "aria-checked": isOn })}
      disabled={disabled}
      onPress={onPress}
      className="ml-auto min-h-11 min-w-11 shrink-0 justify-center active:opacity-60"
      style={disabled && { opacity: 0.5 }}
    >
      <RowPill {...pill} />
    </Pressable>
  )
}
