import type { StewardColor } from "../../../theme/steward/stewardPalette"

/** The colours of a badge: `fill` for its background, `text` for its icon and label. */
export const toneColors = (tone: string): readonly [fill: StewardColor, text: StewardColor] => {
  if (tone === "signal") return ["signalSoft", "signal"]
  return tone === "danger" ? ["dangerSoft", "danger"] : ["cardBtnBg", "fgSecondary"]
}
