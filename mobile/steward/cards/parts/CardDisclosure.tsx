import { Pressable } from "react-native"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"
import { StewardText } from "../../look/StewardText"

interface CardDisclosureProps {
  readonly label: string
  readonly isOpen: boolean
  readonly onPress: () => void
}

/** The button that unfolds and folds the rest of a card's content. Its touch area is taller than it looks. */
export function CardDisclosure({ isOpen, label, onPress }: CardDisclosureProps) {
  const palette = useStewardPalette()
  return (
    <Pressable
      accessibilityRole="button"
      aria-expanded={isOpen}
      onPress={onPress}
      className="-my-2 min-h-11 flex-row items-center gap-1 self-start active:opacity-60"
    >
      <StewardText size={13} weight="medium" color="signal">
        {label}
      </StewardText>
      <SymbolView name={isOpen ? "chevron.up" : "chevron.down"} size={12} tintColor={palette.signal} />
    </Pressable>
  )
}
