import { outgoingName } from "../../../markdown/export/outgoingNodes"
import { parseMarkdown } from "../../../markdown/text/parse/growingMarkdown"
import { childrenOf, type MarkdownNode } from "../../../markdown/text/parse/markdownNode"
import { type Replacement, withReplacements } from "../../../theme/text/readableText"

/** The signs of a link, a picture or code. */
const WRITTEN = /^(?:!?\[[^]*[)\]]|`[^]*`|<[^]*>)$/

const FORMULA = /^(?:\$[^]+\$|\\[[(][^]+\\[\])])$/

/** The address in an HTML tag of a picture, or of a link that leads to a file. */
const SOURCE = /\s(?:src|href(?!\s*=\s*["']?(?:https?|mailto|tel):))\s*=\s*(?:"[^"]*"|'[^']*'|[^\s>]+)/gi

const namesIn = (node: MarkdownNode, source: string): ReadonlyArray<Replacement> => {
  const { beg: start, end, type } = node
  const written = source.slice(start, end)
  if (type === "html_inline" || type === "html_block") {
    const text = written.replace(SOURCE, "")
    return text === written ? [] : [{ start, end, text }]
  }
  if (type === "text" && FORMULA.test(written)) return [{ start, end, text: node.content! }]
  const text = outgoingName(node)
  if (text === null) return childrenOf(node).flatMap((child) => namesIn(child, source))
  // The places of nodes are not certain in table rows that were written irregularly.
  return WRITTEN.test(written) ? [{ start, end, text }] : []
}

/** Replaces links to files by the names on the screen, as their folders are nobody else's business. Sums read as there, too. */
export const nameLinkedFiles = (markdown: string): string => {
  // The parser counts each line's end as one character.
  const source = markdown.replace(/\r\n?/g, "\n")
  return withReplacements(
    source,
    parseMarkdown(source).flatMap((node) => namesIn(node, source))
  )
}
