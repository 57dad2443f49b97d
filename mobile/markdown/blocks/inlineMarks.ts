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
  for (const { 0: mark, 1: strong, 2: code = "", index } of text.matchAll(MARKS)) {
    addText(index)
    segments.push(strong === undefined ? { kind: "code", value: code } : { kind: "strong", value: strong })
    end = index + mark.length
  }
  addText(text.length)
  return segments
}

export const plainInlineText = (text: string): string =>
  splitInlineMarks(text)
    .map(({ value }) => value)
    .join("")
