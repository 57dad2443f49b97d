import type { ReactNode } from "react"
import { View } from "react-native"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { StewardText } from "../look/StewardText"
import { StewardWorkMark } from "../look/StewardWorkMark"
import { useStewardTextScale } from "../look/textScale"

interface ThinkingPillProps {
  readonly text: string
  /** Stands behind the text. */
  readonly children?: ReactNode
}

/** Says that the steward is working. */
export function ThinkingPill({ children, text }: ThinkingPillProps) {
  const palette = useStewardPalette()
  const { thinkingFontSize } = useStewardTextScale()
  return (
    <View
      className="min-h-11 max-w-full flex-row items-center gap-2.5 self-start"
      style={{
        paddingHorizontal: 15,
        borderRadius: VESKORA_RADIUS["3xl"],
        borderWidth: 1,
        borderColor: palette.glassBorder,
        backgroundColor: palette.glassBgStrong
      }}
    >
      <StewardWorkMark size={18} />
      <StewardText
        tabular
        color="fgSecondary"
        style={{ flexShrink: 1, fontSize: thinkingFontSize, lineHeight: Math.round(thinkingFontSize * 1.4) }}
      >
        {text}
      </StewardText>
      {children}
    </View>
  )
}
