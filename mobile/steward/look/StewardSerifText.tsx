import { serifLook } from "../../theme/serif/serifLook"
import { StewardText, type StewardTextProps } from "./StewardText"
import { scaledStewardText, useStewardTextScale } from "./textScale"

/** Lines stand further apart on paper than on a card. */
const LINE = 1.72

interface StewardSerifTextProps extends StewardTextProps {
  /** The serif typeface is a large download, so only a view that shows a whole document loads it. */
  readonly isFontLoaded?: boolean
}

/** A text that looks printed, such as a document. */
export function StewardSerifText({ isFontLoaded = false, size = 14, style, ...text }: StewardSerifTextProps) {
  const { fontSize } = scaledStewardText(size, useStewardTextScale().baseFontSize)
  return (
    <StewardText
      {...text}
      size={size}
      style={[serifLook(isFontLoaded).regular, { lineHeight: Math.round(fontSize * LINE) }, style]}
    />
  )
}
