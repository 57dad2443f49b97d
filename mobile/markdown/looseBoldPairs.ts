// Markdown decides by the characters around two stars whether they begin or end bold text. Its rules are made for words
// with blanks between them: in "**结论：**本案" they see no end. A character without width on the inner side of both
// ends makes every such pair bold.

export const BOLD_PAIR_BREAK = "\u200b"

interface Fence {
  readonly character: string
  readonly length: number
}

const fenceOpenedBy = (line: string): Fence | undefined => {
  const run = /^\s*(`{3,}|~{3,})/.exec(line)?.[1]
  return run === undefined ? undefined : { character: run[0]!, length: run.length }
}

const isClosedBy = ({ character, length }: Fence, line: string) => {
  const text = line.trim()
  return text.length >= length && text === character.repeat(text.length)
}

/** Behind a backslash and in code, characters mean only themselves. Backticks without an end are no code. */
const LITERAL = /\\.|(`+)(?!`).*?[^`]\1(?!`)|`+/gs

/** Stands for a star that means only itself. */
const LITERAL_STAR = "\0"

/** Exactly two stars, then text, then exactly two again. */
const BOLD_PAIR = /(?<![*\0])\*\*(?![*\0])([^*]+)(?<!\0)\*\*(?![*\0])/g

/** From each star on, the parser looks through the rest of the line. This many characters in all take it some 20 ms. */
const MOST_LOOKED_THROUGH = 300_000

const withBreaks = (line: string): string => {
  if ((line.split("*").length - 1) * line.length > MOST_LOOKED_THROUGH)
    return line.replace(/(?<!\\)\*/g, "\\*")
  let result = ""
  let copied = 0
  const masked = line.replace(LITERAL, (literal) => literal.replaceAll("*", LITERAL_STAR))
  for (const { 1: content = "", index } of masked.matchAll(BOLD_PAIR)) {
    const start = index + 2
    const end = start + content.length
    result += line.slice(copied, start)
    if (line[start] !== BOLD_PAIR_BREAK) result += BOLD_PAIR_BREAK
    result += line.slice(start, end)
    if (line[end - 1] !== BOLD_PAIR_BREAK) result += BOLD_PAIR_BREAK
    copied = end
  }
  return result + line.slice(copied)
}

/** For the parser only: take the breaks out again of what is shown. */
export const withLooseBoldPairs = (markdown: string): string => {
  let fence: Fence | undefined
  const lines = markdown.split("\n").map((line) => {
    if (fence !== undefined) {
      if (isClosedBy(fence, line)) fence = undefined
      return line
    }
    fence = fenceOpenedBy(line)
    return fence === undefined ? withBreaks(line) : line
  })
  return lines.join("\n")
}
