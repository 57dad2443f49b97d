import { Pressable } from "react-native"
import { StewardText } from "../../look/StewardText"
import { useStewardPalette } from "../../look/stewardPalette"
import { VESKORA_RADIUS } from "../../look/tokens"

interface CardButtonProps {
  readonly label: string
  readonly onPress: () => void
  readonly isPrimary?: boolean
  readonly disabled?: boolean
  /** Drawn pale, because something is still to be chosen. Not for `disabled`: the whole card is pale then. */
  readonly isFaint?: boolean
  /** Its share of the room that is left in its row. */
  readonly grow?: number
}

/** A button that decides on a card. */
export function CardButton({
  disabled = false,
  isFaint = false,
  isPrimary = false,
  grow = isPrimary ? 1 : 0,
  label,
  onPress
}: CardButtonProps) {
  const palette = useStewardPalette()
  return (
    <Pressable
      accessibilityRole="button"
      disabled={disabled}
      onPress={onPress}
      className="min-h-11 items-center justify-center active:opacity-70"
      style={[
        {
          paddingHorizontal: 16,
          paddingVertical: 8,
          borderRadius: VESKORA_RADIUS.pill,
          backgroundColor: isPrimary ? palette.inkAccent : palette.cardBtnBg,
          flexGrow: grow
        },
        isFaint && { opacity: 0.42 }
      ]}
    >
      <StewardText
        size={15}
        weight={isPrimary ? "semibold" : "medium"}
        color={isPrimary ? "inkAccentFg" : "fgSecondary"}
      >
        {label}
      </StewardText>
    </Pressable>
  )
}
