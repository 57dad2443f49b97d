import { Pressable } from "react-native"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"
import { StewardText } from "../../look/StewardText"

interface CardDisclosureProps {
  readonly label: string
  readonly isOpen: boolean
  readonly onPress: () => void
}

/** Opens what did not fit on a card, and closes it again. It takes touches above and below what is seen of it. */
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
