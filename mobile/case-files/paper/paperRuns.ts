import { childrenOf, type MarkdownNode } from "../../markdown/text/parse/markdownNode"
import { withoutTags } from "../../theme/text/htmlText"
import type { PaperRun, PaperRuns, PaperStyle } from "./paperBlock"

const isSameStyle = (a: PaperStyle, b: PaperStyle) =>
  a.bold === b.bold && a.italic === b.italic && a.strike === b.strike && a.code === b.code

/** Joins neighbouring runs of the same style. */
export const joinedRuns = (runs: Iterable<PaperRun>): PaperRuns => {
  const joined: Array<PaperRun> = []
  for (const run of runs) {
    const last = joined.at(-1)
    if (run.text === "") continue
    if (last !== undefined && isSameStyle(last, run))
      joined.splice(-1, 1, { ...last, text: last.text + run.text })
    else joined.push(run)
  }
  return joined
}

function* styledRuns(nodes: ReadonlyArray<MarkdownNode>, style: PaperStyle): Generator<PaperRun> {
  for (const node of nodes) {
    const { alt = "", content = "" } = node
    switch (node.type) {
      case "soft_break":
      case "line_break":
        yield { ...style, text: "\n" }
        break
      case "code_inline":
        yield { ...style, code: true, text: content }
        break
      case "html_inline":
        yield { ...style, text: withoutTags(content) }
        break
      case "image":
        yield { ...style, text: alt }
        break
      case "bold":
        yield* styledRuns(childrenOf(node), { ...style, bold: true })
        break
      case "italic":
        yield* styledRuns(childrenOf(node), { ...style, italic: true })
        break
      case "strikethrough":
        yield* styledRuns(childrenOf(node), { ...style, strike: true })
        break
      default:
        if (node.children === undefined) yield { ...style, text: content }
        else yield* styledRuns(node.children, style)
    }
  }
}

/** Removes blanks that were typed to indent a line, because the sheet indents by itself. */
const trimmed = (runs: PaperRuns): PaperRuns => {
  const first = runs.findIndex(({ text }) => text.trim() !== "")
  const last = runs.findLastIndex(({ text }) => text.trim() !== "")
  return runs.slice(Math.max(first, 0), last + 1).map((run, index, kept) => {
    const text = index === 0 ? run.text.trimStart() : run.text
    return { ...run, text: index === kept.length - 1 ? text.trimEnd() : text }
  })
}

/** What a piece of markdown says, and how each part of it looks. */
export const inlineRuns = (node: MarkdownNode): PaperRuns =>
  trimmed(joinedRuns(styledRuns(childrenOf(node), {})))

export const runsText = (runs: PaperRuns): string => runs.map(({ text }) => text).join("")
