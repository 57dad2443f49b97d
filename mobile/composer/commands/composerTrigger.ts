/** What the text before the caret asks for. Offsets count UTF-16 units, as the field does. */
export interface ComposerTrigger {
  readonly kind: "slash-command" | "slash-model" | "skill" | "path"
  readonly query: string
  /** The part of the text that a choice replaces. */
  readonly rangeStart: number
  readonly rangeEnd: number
}

/** The full-width space of Chinese writing does not end a word here: file names may contain it. */
const WORD_END = /[ \n\t\r][^ \n\t\r]*$/

/** "$50" and "@35元/箱" ask for nothing: with a menu open, the key that sends would put a skill or a file in their place. */
const MONEY = /^\$\d[\d_,.]*(?:[kmbt万亿]|$)|^@\d[\d_,.]*元/i

const slashTrigger = (line: string): Pick<ComposerTrigger, "kind" | "query"> | null => {
  if (/^\/\S*$/.test(line)) {
    const query = line.slice(1)
    return query.toLowerCase() === "model"
      ? { kind: "slash-model", query: "" }
      : { kind: "slash-command", query }
  }
  const model = /^\/model(\s[^]*)$/.exec(line)
  return model && { kind: "slash-model", query: (model[1] ?? "").trim() }
}

/** "/" opens the commands at the start of a line, "$" the skills and "@" the files at the start of a word. */
export const detectComposerTrigger = (text: string, caret: number): ComposerTrigger | null => {
  const rangeEnd = Number.isFinite(caret)
    ? Math.min(text.length, Math.max(0, Math.floor(caret)))
    : text.length
  const before = text.slice(0, rangeEnd)
  const lineStart = before.lastIndexOf("\n") + 1
  const slash = slashTrigger(before.slice(lineStart))
  if (slash !== null) return { ...slash, rangeStart: lineStart, rangeEnd }
  const wordEnd = WORD_END.exec(before)
  const rangeStart = wordEnd === null ? 0 : wordEnd.index + 1
  const kind = ({ $: "skill", "@": "path" } as const)[before[rangeStart] ?? ""]
  if (kind === undefined || MONEY.test(before.slice(rangeStart))) return null
  return { kind, query: before.slice(rangeStart + 1), rangeStart, rangeEnd }
}

/** The sign that opens a menu after this text: "/" where a line begins. Further on that opens none, but "$" lists the skills. */
export const menuSignAfter = (before: string): string =>
  /(?:^|\n)$/.test(before) ? "/" : /[ \t\r]$/.test(before) ? "$" : " $"

export interface EditedText {
  readonly text: string
  readonly cursor: number
}

export const replaceTextRange = (
  text: string,
  start: number,
  end: number,
  replacement: string
): EditedText => {
  const from = Math.min(text.length, Math.max(0, start))
  const to = Math.min(text.length, Math.max(from, end))
  return { text: text.slice(0, from) + replacement + text.slice(to), cursor: from + replacement.length }
}

/** Signs that end a link's target, or would mean something else in it. */
const UNSAFE_IN_TARGET = /[()#?]/g

const percentEncoded = (path: string): string =>
  encodeURI(path.toWellFormed()).replaceAll(
    UNSAFE_IN_TARGET,
    (sign) => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`
  )

/** A file as a link with the file's name, such as "[a.pdf](材料/a.pdf)". The agent reads it, and the message field draws a chip. */
export const serializeComposerFileLink = (path: string): string => {
  const name = path.slice(Math.max(path.lastIndexOf("/"), path.lastIndexOf("\\")) + 1)
  return `[${name.replaceAll(/[\\[\]]/g, "\\$&")}](${percentEncoded(path)})`
}
