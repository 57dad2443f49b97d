import { Pressable, View } from "react-native"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../../theme/steward/tokens"
import { StewardText } from "../../look/StewardText"
import { CHOICE_SIZE } from "../../look/textScale"

interface CardPillProps {
  readonly label: string
  readonly onPress: () => void
  /** True for the chosen pill. */
  readonly filled?: boolean
  /** True if this is one of several pills of which only one can be chosen. */
  readonly isChoice?: boolean
  readonly disabled?: boolean
  /** Read out after the label. */
  readonly hint?: string | null
}

/** A choice on a card. Its touch area is taller than it looks. */
export function CardPill({
  disabled = false,
  filled = false,
  hint,
  isChoice = false,
  label,
  onPress
}: CardPillProps) {
  const palette = useStewardPalette()
  return (
    <Pressable
      accessibilityRole={isChoice ? "radio" : "button"}
      {...(isChoice && { "aria-checked": filled })}
      {...(hint && { accessibilityHint: hint })}
      disabled={disabled}
      onPress={onPress}
      className="min-h-11 max-w-full justify-center py-[5px] active:opacity-70"
    >
      <View
        style={{
          minHeight: 34,
          minWidth: 44,
          justifyContent: "center",
          alignItems: "center",
          paddingHorizontal: 14,
          paddingVertical: 6,
          borderRadius: VESKORA_RADIUS.pill,
          backgroundColor: filled ? palette.inkAccent : palette.cardBtnBg
        }}
      >
        <StewardText
          size={CHOICE_SIZE}
          weight={filled ? "medium" : "regular"}
          color={filled ? "inkAccentFg" : "fgPrimary"}
        >
          {label}
        </StewardText>
      </View>
    </Pressable>
  )
}
