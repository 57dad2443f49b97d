import type { BlockRules } from "../blockRules"
import { type SanitizedRichSvg, sanitizeRichSvg } from "../svg/sanitizeRichSvg"

export interface SvgBlock extends SanitizedRichSvg {
  readonly kind: "svg"
}

export const svg: BlockRules<SvgBlock> = {
  parse: (source) => {
    const drawing = sanitizeRichSvg(source)
    return drawing && { kind: "svg", ...drawing }
  },
  flatText: () => "（示意图请在电脑上查看）"
}
