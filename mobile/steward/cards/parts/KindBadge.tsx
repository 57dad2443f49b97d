import { View } from "react-native"
import type { SymbolName } from "../../../theme/icons/symbolIcons"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../../theme/steward/tokens"
import { StewardText } from "../../look/StewardText"
import { toneColors } from "./toneColors"

interface KindBadgeProps {
  readonly label: string
  readonly tone: string
  readonly symbol?: SymbolName
}

export function KindBadge({ label, symbol, tone }: KindBadgeProps) {
  const palette = useStewardPalette()
  const [fill, text] = toneColors(tone)
  return (
    <View
      className="shrink-0 flex-row items-center gap-1.5"
      style={{
        paddingHorizontal: 9,
        paddingVertical: 4,
        borderRadius: VESKORA_RADIUS.pill,
        backgroundColor: palette[fill]
      }}
    >
      {symbol && <SymbolView name={symbol} size={13} tintColor={palette[text]} />}
      <StewardText size={12} weight="semibold" color={text}>
        {label}
      </StewardText>
    </View>
  )
}
