import type { StewardColor } from "../../../theme/steward/stewardPalette"

/** A badge's fill, and its icon and text. */
export const toneColors = (tone: string): readonly [fill: StewardColor, text: StewardColor] => {
  if (tone === "signal") return ["signalSoft", "signal"]
  return tone === "danger" ? ["dangerSoft", "danger"] : ["cardBtnBg", "fgSecondary"]
}
