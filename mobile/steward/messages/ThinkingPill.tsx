import { View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { StewardText } from "../look/StewardText"
import { useStewardPalette } from "../look/stewardPalette"
import { StewardWorkMark } from "../look/StewardWorkMark"
import { useStewardTextScale } from "../look/textScale"
import { VESKORA_RADIUS } from "../look/tokens"

/** How long the steward has been thinking. */
export function ThinkingPill({ seconds }: { readonly seconds: number }) {
  const palette = useStewardPalette()
  const { thinkingFontSize } = useStewardTextScale()
  return (
    <View
      className="min-h-11 flex-row items-center gap-2.5 self-start"
      style={{
        paddingHorizontal: 15,
        borderRadius: VESKORA_RADIUS.pill,
        borderWidth: 1,
        borderColor: palette.glassBorder,
        backgroundColor: palette.glassBgStrong
      }}
    >
      <StewardWorkMark size={18} />
      <StewardText
        tabular
        color="fgSecondary"
        style={{ fontSize: thinkingFontSize, lineHeight: thinkingFontSize * 1.4 }}
      >
        正在思考 · {seconds}s
      </StewardText>
      <SymbolView name="stop.fill" size={13} tintColor={palette.fgMuted} />
    </View>
  )
}
