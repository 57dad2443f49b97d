import { serifLook } from "../../theme/serif/serifLook"
import { StewardText, type StewardTextProps } from "./StewardText"
import { scaledStewardText, useStewardTextScale } from "./textScale"

const SIZE = 14
/** Lines stand further apart on paper than on a card. */
const LINE = 1.72

interface StewardSerifTextProps extends Omit<StewardTextProps, "size" | "style"> {
  /** The serif typeface is a large download, so only a view that shows a whole document loads it. */
  readonly isFontLoaded?: boolean
}

/** A text that looks printed, such as a document. */
export function StewardSerifText({ isFontLoaded = false, ...text }: StewardSerifTextProps) {
  const { fontSize } = scaledStewardText(SIZE, useStewardTextScale().baseFontSize)
  return (
    <StewardText
      {...text}
      size={SIZE}
      style={[serifLook(isFontLoaded).regular, { lineHeight: Math.round(fontSize * LINE) }]}
    />
  )
}
