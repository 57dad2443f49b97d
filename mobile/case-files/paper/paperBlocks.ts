import { childrenOf, type MarkdownNode } from "../../markdown/text/parse/markdownNode"
import { itemNumbers, listMarker } from "../../markdown/text/runs/listMarkers"
import { withoutTags } from "../../theme/text/htmlText"
import type { PaperBlock, PaperRuns, PaperTableRow, ParagraphLayout } from "./paperBlock"
import { inlineRuns, joinedRuns, runsText } from "./paperRuns"
import { paragraphLayouts } from "./paragraphLayout"

type Without<Block, Names extends string> = Block extends unknown ? Omit<Block, Names> : never

/** A block without its layout: how a paragraph is indented depends on the others, so it is decided once all are known. */
type Unplaced = Without<PaperBlock, "key" | keyof ParagraphLayout>

const KEY_NAMES: Partial<Readonly<Record<PaperBlock["kind"], string>>> = { paragraph: "p" }

const tableRows = (table: MarkdownNode): ReadonlyArray<PaperTableRow> =>
  childrenOf(table).map((row) => ({
    header: childrenOf(row).some(({ isHeader }) => isHeader === true),
    cells: childrenOf(row).map(inlineRuns)
  }))

/** Within a quote, a list in a list is set in by blanks. */
const INSET = "\u3000\u3000"

const linesOf = (block: Unplaced): ReadonlyArray<PaperRuns> => {
  switch (block.kind) {
    case "rule":
      return []
    case "table":
      return block.rows.map(({ cells }) =>
        cells.flatMap((cell, index) => (index === 0 ? cell : [{ text: "  " }, ...cell]))
      )
    case "item": {
      const marker = block.marker === "" ? "" : `${block.marker} `
      return [[{ text: INSET.repeat(block.depth) + marker }, ...block.runs]]
    }
    default:
      return [block.runs]
  }
}

/** Lists, tables and quotes within a quote are lines of it. */
const quoteRuns = (quote: MarkdownNode): PaperRuns =>
  joinedRuns(
    childrenOf(quote)
      .flatMap((child) => [...blocksOf(child)].flatMap(linesOf))
      .flatMap((runs, index) => (index === 0 ? runs : [{ text: "\n" }, ...runs]))
  )

const markupRuns = ({ content = "" }: MarkdownNode): PaperRuns =>
  joinedRuns([{ text: withoutTags(content).trim() }])

const lineRuns = (node: MarkdownNode): PaperRuns => {
  if (node.type === "blockquote") return quoteRuns(node)
  return node.type === "html_block" ? markupRuns(node) : inlineRuns(node)
}

function* itemBlocks(item: MarkdownNode, marker: string, depth: number): Generator<Unplaced> {
  let next = marker
  for (const child of childrenOf(item)) {
    const isBelow = child.type === "list" || child.type === "table" || child.type === "code_block"
    const runs = isBelow ? [] : lineRuns(child)
    // An empty item still shows its number.
    if (next !== "" || runs.length > 0) yield { kind: "item", marker: next, depth, runs }
    next = ""
    if (child.type === "list") yield* listBlocks(child, depth + 1)
    else if (isBelow) yield* blocksOf(child)
  }
  if (next !== "") yield { kind: "item", marker: next, depth, runs: [] }
}

function* listBlocks(list: MarkdownNode, depth: number): Generator<Unplaced> {
  const numbers = itemNumbers(list)
  for (const [index, item] of childrenOf(list).entries()) {
    yield* itemBlocks(item, listMarker(item, numbers?.[index] ?? null, 0), depth)
  }
}

function* blocksOf(node: MarkdownNode): Generator<Unplaced> {
  switch (node.type) {
    case "horizontal_rule":
      yield { kind: "rule" }
      break
    case "list":
      yield* listBlocks(node, 0)
      break
    case "table":
      yield { kind: "table", rows: tableRows(node) }
      break
    case "html_block": {
      const runs = markupRuns(node)
      if (runs.length > 0) yield { kind: "paragraph", runs }
      break
    }
    case "code_block": {
      const text = (node.content ?? "").replace(/\n+$/, "")
      if (text.trim() !== "") yield { kind: "code", runs: [{ text, code: true }] }
      break
    }
    case "blockquote": {
      const runs = quoteRuns(node)
      if (runs.length > 0) yield { kind: "quote", runs }
      break
    }
    default: {
      const runs = inlineRuns(node)
      if (runs.length === 0) break
      yield node.type === "heading"
        ? { kind: "heading", level: node.level ?? 1, runs }
        : { kind: "paragraph", runs }
    }
  }
}

/** The blocks of a document written in markdown. A main heading that comes first is its title. */
export const paperBlocks = (nodes: ReadonlyArray<MarkdownNode>): ReadonlyArray<PaperBlock> => {
  const blocks = nodes.flatMap((node) => [...blocksOf(node)])
  const layouts = paragraphLayouts(
    blocks.flatMap((block) => (block.kind === "paragraph" ? [runsText(block.runs)] : []))
  ).values()
  return blocks.map((block, index): PaperBlock => {
    const isTitle = index === 0 && block.kind === "heading" && block.level === 1
    const kind = isTitle ? "title" : block.kind
    const key = `${KEY_NAMES[kind] ?? kind}-${index}`
    if (isTitle) return { kind: "title", key, runs: block.runs }
    return block.kind === "paragraph" ? { ...block, key, ...layouts.next().value! } : { ...block, key }
  })
}
