import { withoutSignsInText } from "../../theme/text/signsInText"

/** A piece of a block's text. Blocks know bold and code, and nothing inside them. */
export interface InlineMarkSegment {
  readonly kind: "text" | "strong" | "code"
  readonly value: string
}

const MARKS = /\*\*([^*\n\r\u2028\u2029]+)\*\*|`([^`\n\r\u2028\u2029]+)`/g

export const splitInlineMarks = (text: string): ReadonlyArray<InlineMarkSegment> => {
  const segments: Array<InlineMarkSegment> = []
  let end = 0
  const addText = (until: number) => {
    if (until > end) segments.push({ kind: "text", value: text.slice(end, until) })
  }
  for (const { 0: mark, 1: strong, index } of withoutSignsInText(text).matchAll(MARKS)) {
    addText(index)
    end = index + mark.length
    const length = strong === undefined ? 1 : 2
    segments.push({
      kind: strong === undefined ? "code" : "strong",
      value: text.slice(index + length, end - length)
    })
  }
  addText(text.length)
  return segments
}

export const plainInlineText = (text: string): string =>
  splitInlineMarks(text)
    .map(({ value }) => value)
    .join("")
