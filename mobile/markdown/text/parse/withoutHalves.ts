import { endBeforeHalfFormula } from "../../../theme/text/formulas"
import { GOES_ON, withoutSignsInText } from "../../../theme/text/signsInText"

// Half-written markup would look different with the next letters. So it waits, or is shown as what it will become.

const FENCE = /^[ \t>]*(?:(?:[-*+]|\d{1,9}[.)])[ \t]+)*(`{3,}|~{3,})(.*)$/gm

/** The fence that is open at the end of the text. */
const openFence = (text: string): string | undefined => {
  let open: string | undefined
  for (const [, fence = "", rest = ""] of text.matchAll(FENCE)) {
    if (open === undefined) {
      if (fence[0] === "~" || !rest.includes("`")) open = fence
    } else if (fence.startsWith(open) && rest.trim() === "") open = undefined
  }
  return open
}

const FENCE_LINE = /^[ \t>]*(?:(?:[-*+]|\d{1,9}[.)])[ \t]+)*(?:```|~~~)/
const HALF_FENCE = /^[ \t>]*(?:`+|~+)[ \t]*$/

/** A line that has only these signs so far can still become a list, a heading, a line across, or plain text. */
const ONLY_SIGNS = /^[\s\d\-*+=_:|~`#>[\].)xX]*$/

/** Where the table rows at the end of the text begin. Each starts with "|", and there may be none. */
const tableEnd = (text: string): number => {
  const lineBefore = (end: number) => text.lastIndexOf("\n", end - 2) + 1
  const lastLine = text.lastIndexOf("\n") + 1
  let start = text.slice(lastLine).trim() === "" ? lastLine : text.length
  while (start > 0 && /^[ \t>]*\|/.test(text.slice(lineBefore(start), start))) start = lineBefore(start)
  return start
}

/** A table shows once its first line and the one that sets the columns are there. */
const isTableBegun = (rows: string) => rows.split("\n").length > 2

const FINISHED_SPAN =
  /\\.|(?<!`)(`+)(?!`)[^]*?[^`]\1(?!`)|!?\[(?:[^[\]]|\[[^[\]]*\])*\]\([^()]*(?:\([^()]*\)[^()]*)*\)/g

/** "[2024]" or a link? The next character tells. */
const HALF_LINK =
  /!?\[(?:[^[\]]|\[[^[\]]*\]){0,80}(?:\[[^[\]]{0,80}|\](?:\([^()]*(?:\([^()]*\)[^()]*)*(?:\([^()]*)?)?)?$/

/** The beginning of a character such as "&amp;", a tag or a picture, or a sign whose meaning the next one tells. */
const HALF_CHARACTER = /(?:[\\!]|(?<!\*)\*|(?<!~)~|&#?\w{0,8}|<\/?(?:[a-z][^<>]{0,40})?)$/i

/** Signs that come in pairs, as in "**甲**". */
const PAIRED = /\*+|~+/g
const PAIRS = new Set(["*", "**", "***", "~~"])

/** Text behind an opening tag that strikes it out, if the closing tag is still missing. */
const HALF_STRUCK = /<(del|s|strike)>(?:(?!<\/\1>)[^])+$/i

/** The text with everything closed that is open at its end. */
const closed = (begun: string): string => {
  const text = begun.slice(0, endBeforeHalfFormula(begun))
  const masked = text.replace(FINISHED_SPAN, (span) => "a".repeat(span.length))
  const code = /`+/.exec(masked)
  const plain = code ? masked.slice(0, code.index) : masked.replace(HALF_LINK, "").replace(HALF_CHARACTER, "")

  const open: Array<string> = []
  let end = plain.length
  for (const { 0: signs, index } of withoutSignsInText(plain).matchAll(PAIRED)) {
    const next = (code ? masked : plain)[index + signs.length]
    if (signs === open.at(-1)) open.pop()
    else if (next === undefined) end = index
    // "*以上金额不含税": a note has one star, and ends with its line.
    else if (signs === "*" && plain.includes("\n", index)) continue
    else if (PAIRS.has(signs) && next.trim() !== "") open.push(signs)
  }
  let written = (code ? text : text.slice(0, end)).trimEnd()
  if (code) open.push(code[0])
  else while (open.length > 0 && GOES_ON.test(written)) written = written.slice(0, -1).trimEnd()
  // Signs with nothing between them would be a line across the page.
  while (open.length > 0 && written.endsWith(open.at(-1)!)) {
    written = written.slice(0, -open.pop()!.length).trimEnd()
  }
  const whole = written + open.toReversed().join("")
  const [, tag] = HALF_STRUCK.exec(whole) ?? []
  return tag === undefined ? whole : `${whole}</${tag}>`
}

/** The line with which a paragraph, item or row begins. Pairs of signs such as "**" never reach beyond one of these. */
const BEGINS_TEXT = /^[ \t]*(?:$|[#>|]|[-*+][ \t]|\d{1,9}[.)][ \t])/
const ENDS_TEXT = /^[ \t]*(?:$|```|~~~)/

const withLastTextClosed = (markdown: string): string => {
  const end = markdown.endsWith("\n") ? "\n" : ""
  const lines = markdown.slice(0, markdown.length - end.length).split("\n")
  let first = lines.length - 1
  if (ENDS_TEXT.test(lines[first]!)) return markdown
  while (first > 0 && !BEGINS_TEXT.test(lines[first]!) && !ENDS_TEXT.test(lines[first - 1]!)) first--
  const text = lines.slice(first).join("\n") + end
  const cell = /^[ \t>]*\|/.test(text) ? text.lastIndexOf("|") + 1 : 0
  return [...lines.slice(0, first), text.slice(0, cell) + closed(text.slice(cell))].join("\n") + end
}

export const withoutHalves = (markdown: string): string => {
  const start = markdown.lastIndexOf("\n") + 1
  const before = markdown.slice(0, start)
  const line = markdown.slice(start)
  const fence = openFence(before)
  if (fence !== undefined) return HALF_FENCE.test(line) && line.includes(fence[0]!) ? before : markdown
  const rows = markdown.slice(tableEnd(markdown))
  if (rows.trim() !== "" && !isTableBegun(rows)) return withLastTextClosed(markdown.slice(0, -rows.length))
  const shown = withLastTextClosed(ONLY_SIGNS.test(line) || FENCE_LINE.test(line) ? before : markdown)
  // "- <b" would show as a lone "-".
  return shown.length > start && /^[-+=\s]*$/.test(shown.slice(start)) ? before : shown
}
