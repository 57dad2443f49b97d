import type { Token, Tokens } from "marked"
import { raisedFigures, withCharacters } from "../../../theme/text/htmlText"
import type { MarkdownNode } from "./markdownNode"

// The parser's tokens as nodes that know where they stand in the source.

/** Where in the source a character of a block's own text stands. */
export type Place = (offset: number) => number

/** Finds places in the text of a quote or list, whose lines lack the beginnings that they have in the source. */
const withinLines = (place: Place, start: number, raw: string, text: string): Place => {
  const whole = raw.split("\n")
  const lines: Array<{ readonly from: number; readonly skipped: number }> = []
  let from = 0
  let skipped = start
  for (const [index, line] of text.split("\n").entries()) {
    const length = whole[index]?.length ?? 0
    skipped += Math.max(0, length - line.length)
    lines.push({ from, skipped })
    from += line.length + 1
  }
  return (offset) => {
    let [first, last] = [0, lines.length - 1]
    while (first < last) {
      const middle = Math.ceil((first + last) / 2)
      if (lines[middle]!.from <= offset) first = middle
      else last = middle - 1
    }
    return place(offset + lines[first]!.skipped)
  }
}

const partsOf = (token: Token): ReadonlyArray<Token> => ("tokens" in token && token.tokens) || []
const textOf = (token: Token): string => ("text" in token ? token.text : "")

/** The box of a task stands before the text of its item, not in it. */
const lengthOf = (token: Token): number => {
  if (token.type === "checkbox") return 0
  const [first] = partsOf(token)
  return token.raw.length - (first?.type === "checkbox" ? first.raw.length : 0)
}

/** A text without the spaces at the ends of its lines. */
const textNodes = (
  raw: string,
  place: Place,
  start: number,
  beginsLine: boolean
): ReadonlyArray<MarkdownNode> => {
  const nodes: Array<MarkdownNode> = []
  const lines = raw.split("\n")
  let from = start
  for (const [index, line] of lines.entries()) {
    if (index > 0) nodes.push({ type: "soft_break", beg: place(from - 1), end: place(from) })
    let content = index > 0 || beginsLine ? line.replace(/^[ \t]+/, "") : line
    if (index < lines.length - 1) content = content.replace(/[ \t]+$/, "")
    if (content !== "") {
      const at = { beg: place(from), end: place(from + line.length) }
      nodes.push({ type: "text", ...at, content: withCharacters(content) })
    }
    from += line.length + 1
  }
  return nodes
}

/** Underlined blanks are to be filled in. They are drawn as "____", as nobody would see them otherwise. */
const isBlankToFill = (token: Token, before: Token | undefined) =>
  before?.raw === "<u>" && token.type === "text" && withCharacters(token.raw).trim() === ""

/**
 * Somebody else may have the address that begins behind a sign, as in "12****89@qq.com", "●●●san@qq.com" and "o'brien@qq.com". A single
 * "•" that follows no letter is a bullet.
 */
const isHalfAddress = (token: Token, before: Token | undefined) =>
  token.type === "link" &&
  /^[^[<]*@/.test(token.raw) &&
  before !== undefined &&
  partsOf(before).length === 0 &&
  /(?:[*＊∗…⋯\u00c0-\u024f]|\\[_.+-]|[\w#'’·•\u2500-\u2606][#'’·•\u2500-\u2606])$/.test(before.raw)

const inlineNodes = (
  tokens: ReadonlyArray<Token>,
  place: Place,
  start: number
): ReadonlyArray<MarkdownNode> => {
  let from = start
  return tokens.flatMap((token, index) => {
    const nodes = isHalfAddress(token, tokens[index - 1])
      ? textNodes(textOf(token), place, from, false)
      : nodesOfInline(token, place, from, index === 0)
    from += lengthOf(token)
    if (isBlankToFill(token, tokens[index - 1]))
      return nodes.map((node) => ({ ...node, content: "_".repeat(node.content?.length ?? 0) }))
    if (tokens[index - 1]?.raw === "<sup>" && token.type === "text")
      return nodes.map((node) => ({ ...node, content: raisedFigures(node.content ?? "") }))
    return nodes
  })
}

const nodesOfInline = (
  token: Token,
  place: Place,
  start: number,
  beginsLine: boolean
): ReadonlyArray<MarkdownNode> => {
  const at = { beg: place(start), end: place(start + token.raw.length) }
  const inside = () => ({
    ...at,
    children: inlineNodes(partsOf(token), place, start + Math.max(0, token.raw.indexOf(textOf(token))))
  })
  switch (token.type) {
    case "strong":
      return [{ type: "bold", ...inside() }]
    case "em":
      return [{ type: "italic", ...inside() }]
    case "del":
      return [{ type: "strikethrough", ...inside() }]
    case "link":
      return [{ type: "link", ...inside(), href: withCharacters((token as Tokens.Link).href) }]
    case "image": {
      const { href, text, title } = token as Tokens.Image
      // A picture that leads nowhere is only its words.
      if (href === "") return [{ type: "text", ...at, content: withCharacters(text || (title ?? "")) }]
      return [
        {
          type: "image",
          ...at,
          href: withCharacters(href),
          ...(text !== "" && { alt: withCharacters(text) }),
          ...(title && { title: withCharacters(title) })
        }
      ]
    }
    case "codespan":
      return [{ type: "code_inline", ...at, content: textOf(token) }]
    case "html":
      return [{ type: "html_inline", ...at, content: token.raw }]
    case "br":
      return [{ type: "line_break", ...at }]
    case "escape":
    case "formula":
      return [{ type: "text", ...at, content: textOf(token) }]
    case "checkbox":
      // The box is drawn in place of the item's bullet.
      return []
    default:
      return textNodes(token.raw, place, start, beginsLine)
  }
}

const listItems = (
  { items, ordered }: Tokens.List,
  place: Place,
  start: number,
  depth: number
): ReadonlyArray<MarkdownNode> => {
  let from = start
  return items.map((item) => {
    const beg = from
    from += item.raw.length
    return {
      type: item.task ? "task_list_item" : "list_item",
      beg: place(beg),
      end: place(from),
      ...(item.task && { checked: item.checked === true }),
      ...(ordered && { number: Number.parseInt(item.raw, 10) }),
      ...(ordered && /^\s*\d+\)/.test(item.raw) && { hasBracket: true }),
      children: blockNodes(item.tokens, withinLines(place, beg, item.raw, item.text), depth + 1)
    } as const
  })
}

const tableRows = (table: Tokens.Table, place: Place, start: number): ReadonlyArray<MarkdownNode> => {
  const lines = table.raw.split("\n")
  let from = start
  return [table.header, ...table.rows].map((cells, row) => {
    const line = lines[row === 0 ? 0 : row + 1] ?? ""
    const beg = from
    from += line.length + 1
    // Skips the line below the header, which says how the columns are aligned.
    if (row === 0) from += (lines[1]?.length ?? 0) + 1
    let cellFrom = 0
    return {
      type: "table_row",
      beg: place(beg),
      end: place(beg + line.length),
      children: cells.map(({ align, text, tokens }) => {
        const written = text.replaceAll("|", "\\|")
        const found = [text, written].find((each) => line.includes(each, cellFrom)) ?? text
        cellFrom = Math.max(cellFrom, line.indexOf(found, cellFrom))
        const cellStart = beg + cellFrom
        // In the source, each "|" in a cell has a backslash before it, which the cell's text lacks.
        const within: Place = (offset) =>
          place(offset + (found === text ? 0 : text.slice(0, offset - cellStart).split("|").length - 1))
        cellFrom += found.length
        return {
          type: "table_cell",
          beg: place(cellStart),
          end: within(cellStart + text.length),
          isHeader: row === 0,
          ...(align && { align }),
          children: inlineNodes(tokens, within, cellStart)
        } as const
      })
    } as const
  })
}

const FENCE_END = /\n[ \t]*(`{3,}|~{3,})[ \t]*\n*$/

/**
 * Quotes and lists inside one another, of which no phone has room for more. Each is a view in a view, and hundreds of them,
 * as anybody can write into a letter, would take the app down whenever it is read.
 */
const DEEPEST = 16

const blockNode = (token: Token, place: Place, start: number, depth: number): MarkdownNode => {
  const at = { beg: place(start), end: place(start + lengthOf(token)) }
  const text = textOf(token)
  if (depth === DEEPEST && (token.type === "list" || token.type === "blockquote"))
    return { type: "paragraph", ...at, children: textNodes(token.raw, place, start, true) }
  switch (token.type) {
    case "heading":
      return {
        type: "heading",
        ...at,
        level: (token as Tokens.Heading).depth,
        children: inlineNodes(partsOf(token), place, start + Math.max(0, token.raw.indexOf(text)))
      }
    case "list": {
      const list = token as Tokens.List
      return {
        type: "list",
        ...at,
        ordered: list.ordered,
        children: listItems(list, place, start, depth)
      }
    }
    case "table":
      return {
        type: "table",
        ...at,
        ...("lacksFirstName" in token && token.lacksFirstName === true && { lacksFirstName: true }),
        children: tableRows(token as Tokens.Table, place, start)
      }
    case "code": {
      const { codeBlockStyle, lang = "" } = token as Tokens.Code
      // Words behind the language are for other programs.
      const [language] = withCharacters(lang).split(/\s/)
      return {
        type: "code_block",
        ...at,
        content: text,
        ...(language && { language }),
        isClosed: codeBlockStyle === "indented" || FENCE_END.test(token.raw)
      }
    }
    case "blockquote":
      return {
        type: "blockquote",
        ...at,
        children: blockNodes(partsOf(token), withinLines(place, start, token.raw, text), depth + 1)
      }
    case "hr":
      return { type: "horizontal_rule", ...at }
    case "html":
      return { type: "html_block", ...at, content: text }
    default: {
      // The paragraph's text lacks the indentation of its lines.
      const within = withinLines(place, start, token.raw, text)
      return { type: "paragraph", ...at, children: inlineNodes(partsOf(token), within, 0) }
    }
  }
}

const SILENT = new Set(["space", "def", "checkbox"])

export const blockNodes = (
  tokens: ReadonlyArray<Token>,
  place: Place,
  depth = 0
): ReadonlyArray<MarkdownNode> => {
  const nodes: Array<MarkdownNode> = []
  let from = 0
  for (const token of tokens) {
    if (!SILENT.has(token.type)) nodes.push(blockNode(token, place, from, depth))
    from += lengthOf(token)
  }
  return nodes
}
