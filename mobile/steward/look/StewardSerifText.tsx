import { StewardText, type StewardTextProps } from "./StewardText"
import { scaledStewardText, useStewardTextScale } from "./textScale"

/** Lines stand further apart on paper than on a card. */
const LINE = 1.72

/** What is read like paper, in the system's own face, which has every character. */
export function StewardSerifText({ size = 14, style, ...text }: StewardTextProps) {
  const { fontSize } = scaledStewardText(size, useStewardTextScale().baseFontSize)
  return (
    <StewardText
      {...text}
      size={size}
      style={[{ fontFamily: "serif", lineHeight: Math.round(fontSize * LINE) }, style]}
    />
  )
}
