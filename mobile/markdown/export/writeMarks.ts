import type { MarkdownNode } from "../text/parse/markdownNode"
import { nativeMarkdownTextRuns } from "../text/runs/textRuns"
import { addressOf } from "../text/views/links"

// By the standard, "**", "*" and "~~" mark a text only if the characters on both sides of them allow it.

const SIGNS = { bold: "**", italic: "*", strikethrough: "~~" } as const
type Mark = keyof typeof SIGNS
const MARKS = ["bold", "italic", "strikethrough"] as const

/** A character, or a piece that is markdown already, such as code. */
interface Piece {
  readonly text: string
  readonly isWritten?: boolean
  readonly marks: ReadonlyArray<Mark>
  readonly href?: string | undefined
}

const escaped = (text: string): string =>
  text
    .replace(/[\\`*_~[\]<]|&(?=#?\w+;)/g, "\\$&")
    // Real links have an `href`. Any other text that looks like an address must not become one.
    .replace(/(?<=https?|ftp):(?=\/\/)|(?<=www)\.|(?<=[\w.+-])@(?=\w)/gi, "\\$&")

export const writtenAddress = (href: string): string => `<${href.replace(/[\\<>]|&(?=#?\w+;)/g, "\\$&")}>`

const linkTo = (href: string, words: string): string =>
  /^https?:[^\s<>]+$/.test(href) && words === escaped(href)
    ? `<${href}>`
    : `[${words}](${writtenAddress(href)})`

/** A row of backticks that is longer than any in the text. */
export const fenceFor = (text: string, least: number): string =>
  "`".repeat(Math.max(least, ...Array.from(text.matchAll(/`+/g), ([{ length }]) => length + 1)))

const codeOf = (text: string): string => {
  const fence = fenceFor(text, 1)
  const blank = /^`|`$|^ .* $/.test(text) ? " " : ""
  return fence + blank + text + blank + fence
}

const piecesOf = (nodes: ReadonlyArray<MarkdownNode>): ReadonlyArray<Piece> =>
  nativeMarkdownTextRuns({ type: "paragraph", beg: 0, end: 0, children: nodes }).flatMap((run) => {
    const look = { marks: MARKS.filter((mark) => run[mark]), href: addressOf(run) }
    if (run.code) return [{ ...look, text: codeOf(run.text), isWritten: true }]
    return Array.from(run.text, (text) => ({ ...look, text, ...(text === "\n" && { marks: [] }) }))
  })

const isLetter = (text = ""): boolean => /^[^\s\p{P}\p{S}]/u.test(text)
const isApart = (text = " "): boolean => /^[\s\p{P}$+<=>^`|]/u.test(text)

/** "**原告：**张三" is bold to us alone, "**原告**：张三" to everybody. */
const begunAtLetters = (pieces: ReadonlyArray<Piece>): ReadonlyArray<Piece> => {
  let last: Piece | undefined
  return pieces.map((piece) => {
    const { href, isWritten, marks, text } = piece
    const before = last?.href === href ? last : undefined
    const mayBegin = (mark: Mark) => {
      if (isWritten || mark === "strikethrough") return !/^\s/.test(text)
      return !/[\s_]|\u200d|\ufe0f/.test(text) && (isLetter(text) || isApart(before?.text))
    }
    last = { ...piece, marks: marks.filter((mark) => before?.marks.includes(mark) || mayBegin(mark)) }
    return last
  })
}

/** A zero-width space. It separates signs that would otherwise be read as other markup. */
export const BESIDE = "\u200b"

interface Part {
  readonly text: string
  /** True for signs that begin a mark, and false for signs that end one. Not set for text. */
  readonly begins?: boolean
}

const partsOf = (pieces: ReadonlyArray<Piece>): ReadonlyArray<Part> => {
  const parts: Array<Part> = []
  const add = (part: Part) => {
    const last = parts.at(-1)
    // Signs that follow one another count as one.
    const isMore =
      last?.begins === part.begins && (part.begins === undefined || last?.text[0] === part.text[0])
    const between = last?.text.endsWith("`") && part.text.startsWith("`") ? BESIDE : ""
    if (last && isMore) parts[parts.length - 1] = { ...last, text: last.text + between + part.text }
    else parts.push(part)
  }
  let open: ReadonlyArray<Mark> = []
  let plain = ""
  for (const piece of [...pieces, { text: "", marks: [], isWritten: true }]) {
    const { isWritten, text } = piece
    // Marks that go on stay outside those that begin here.
    const marks = [...new Set([...open.filter((mark) => piece.marks.includes(mark)), ...piece.marks])]
    const changed = open.findIndex((mark, place) => mark !== marks[place])
    const kept = changed < 0 ? open.length : changed
    if (isWritten || kept < open.length || kept < marks.length) {
      if (plain !== "") add({ text: escaped(plain) })
      plain = ""
    }
    for (const mark of open.slice(kept).toReversed()) add({ text: SIGNS[mark], begins: false })
    for (const mark of marks.slice(kept)) add({ text: SIGNS[mark], begins: true })
    if (isWritten) add({ text })
    else plain += text
    open = marks
  }
  return parts
}

const writeParts = (parts: ReadonlyArray<Part>): string => {
  let written = ""
  for (const [index, { begins, text }] of parts.entries()) {
    const next = parts[index + 1]
    const before = /.$/su.exec(written.slice(-2))?.[0]
    const isFollowed = begins === false && next?.begins === true && next.text[0] === text[0]
    const after = isFollowed ? BESIDE : next?.text
    if (begins === false && !isLetter(before) && (next?.begins === false || !isApart(after)))
      written += BESIDE
    written += text
    if (isFollowed || (begins === true && !isLetter(after) && !isApart(before))) written += BESIDE
  }
  return written
}

/** Writes the contents of a paragraph, heading or cell. */
export const writeInline = (nodes: ReadonlyArray<MarkdownNode>): string => {
  const pieces = begunAtLetters(begunAtLetters(piecesOf(nodes)).toReversed()).toReversed()
  let written = ""
  for (let from = 0, end = 0; from < pieces.length; from = end) {
    const { href } = pieces[from]!
    while (end < pieces.length && pieces[end]!.href === href) end++
    const words = writeParts(partsOf(pieces.slice(from, end)))
    // "看!" before a link would make it an image.
    written = href === undefined ? written + words : written.replace(/!$/, "\\!") + linkTo(href, words)
  }
  return written.replace(/[ \t]*\n[ \t\n]*/g, "\n").replace(/^[ \t\n]+|[ \t\n]+$/g, "")
}
