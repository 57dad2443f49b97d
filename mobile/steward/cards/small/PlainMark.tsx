import { View } from "react-native"
import type { SymbolName } from "../../../theme/icons/symbolIcons"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"

/** A plain icon in place of a tile with a tick, which would say that all went well. */
export function PlainMark({ symbol }: { readonly symbol: SymbolName }) {
  const { signal, signalSoft } = useStewardPalette()
  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      className="h-10 w-10 items-center justify-center rounded-full"
      style={{ backgroundColor: signalSoft }}
    >
      <SymbolView name={symbol} size={18} tintColor={signal} />
    </View>
  )
}
