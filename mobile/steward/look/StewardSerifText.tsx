import { serifLook } from "../../theme/serif/serifLook"
import { StewardText, type StewardTextProps } from "./StewardText"
import { scaledStewardText, useStewardTextScale } from "./textScale"

/** Lines stand further apart on paper than on a card. */
const LINE = 1.72

interface StewardSerifTextProps extends StewardTextProps {
  /** The typeface of documents is large: only who reads a whole one loads it. Until then it is the system's own. */
  readonly isFontLoaded?: boolean
}

/** What is read like paper. */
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
