import { formulaAt } from "../../theme/text/formulas"
import { withoutTags } from "../../theme/text/htmlText"
import { parseMarkdown } from "../text/parse/growingMarkdown"
import { childrenOf, type MarkdownNode } from "../text/parse/markdownNode"
import { itemNumbers } from "../text/runs/listMarkers"
import { type Edit, edited } from "./edits"
import { inStandardForm } from "./standardForm"

// Whoever makes documents reads markdown by its standard: there, blanks to be filled in are bold, and clauses 3, 7 and 12
// become 3, 4 and 5. A backslash says that a sign is no mark.

/** Also what would make a link, a note that nobody sees, or a list of "2024. 1. 5". */
const SIGNS = /(?<!\\)(?:^=+$|^>|[*_<]|~~?|\]\(|\[(?=[^[\]]+\]:)|(?<=^(?:19|20)\d\d)\.(?=\s))/g

const escaped = (text: string): string => text.replace(SIGNS, (signs) => signs.replace(/./g, "\\$&"))

const editsOf = (node: MarkdownNode, source: string): ReadonlyArray<Edit> => {
  const { beg, content = "", end } = node
  const written = source.slice(beg, end)
  switch (node.type) {
    case "text":
      if (formulaAt(written)?.raw === written) return [{ beg, end, text: escaped(content) }]
      return written.trim() === content.trim() ? [{ beg, end, text: escaped(written) }] : []
    case "html_inline": {
      const text = withoutTags(written)
      if (text === written) return [{ beg, end, text: escaped(written) }]
      // Of a table within a sentence the figures would run together.
      return text.trim() === "" && text !== "" ? [{ beg, end, text: text === "\n" ? "<br>" : text }] : []
    }
    case "html_block": {
      const text = escaped(withoutTags(written).trim()).replaceAll("\n", "  \n")
      return [{ beg, end: beg + written.trimEnd().length, text }]
    }
    case "list":
      return listEdits(node, source)
    // An address may be the words of its link.
    case "link":
      return []
    default:
      return childrenOf(node).flatMap((child) => editsOf(child, source))
  }
}

/** Items that are not numbered from 1 on become paragraphs, which keep their numbers. */
const listEdits = (list: MarkdownNode, source: string): ReadonlyArray<Edit> => {
  const numbers = itemNumbers(list)
  const isUsual = numbers === null || numbers.every((number, index) => number === index + 1)
  return childrenOf(list).flatMap((item, index) => {
    const inside = editsOf(item, source)
    if (isUsual) return inside
    const [written = ""] = /^\s*\d*/.exec(source.slice(item.beg, item.end)) ?? []
    const text = `${index === 0 ? "" : "\n"}${numbers[index]}\\`
    return [{ beg: item.beg, end: item.beg + written.length, text }, ...inside]
  })
}

/** The same text for those who know the standard alone. */
export const standardMarkdown = (markdown: string): string => {
  const source = inStandardForm(markdown.replace(/\r\n?/g, "\n"))
  return edited(
    source,
    parseMarkdown(source).flatMap((block) => editsOf(block, source))
  )
}
