import { View } from "react-native"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"

interface CheckMarkProps {
  readonly checked: boolean
  /** True for a list in which only one entry can be chosen. */
  readonly isRound?: boolean
}

export function CheckMark({ checked, isRound = false }: CheckMarkProps) {
  const palette = useStewardPalette()
  return (
    <View
      style={{
        width: 20,
        height: 20,
        alignItems: "center",
        justifyContent: "center",
        borderRadius: isRound ? 10 : 6,
        borderWidth: checked ? 0 : 1.5,
        borderColor: palette.borderStrong,
        backgroundColor: checked ? palette.inkAccent : "transparent"
      }}
    >
      {checked && <SymbolView name="checkmark" size={13} tintColor={palette.inkAccentFg} />}
    </View>
  )
}
