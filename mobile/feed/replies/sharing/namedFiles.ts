import { fileBasename } from "../../../markdown/links/filePaths"
import {
  resolveMarkdownInlineCodePresentation,
  resolveMarkdownLinkPresentation
} from "../../../markdown/links/linkPresentation"
import { parseMarkdown } from "../../../markdown/text/parse/growingMarkdown"
import { childrenOf, type MarkdownNode } from "../../../markdown/text/parse/markdownNode"

/** The signs of a link, a picture or code. */
const WRITTEN = /^(?:!?\[[^]*[)\]]|`[^]*`|<[^]*>)$/

/** What a file or a picture is called in place of its address. Null for all else. */
const nameOf = ({ alt, content = "", href = "", type }: MarkdownNode): string | null => {
  // Whoever shows the text, or makes a document of it, would load a picture. Its address may tell a stranger of the case.
  if (type === "image") return alt || "图片"
  const link =
    type === "code_inline"
      ? resolveMarkdownInlineCodePresentation(content)
      : resolveMarkdownLinkPresentation(href)
  return link?.kind === "file" ? fileBasename(link.path) : null
}

interface Edit {
  readonly beg: number
  readonly end: number
  readonly text: string
}

const editsOf = (node: MarkdownNode, source: string): ReadonlyArray<Edit> => {
  const { beg, end } = node
  const text = nameOf(node)
  if (text === null) return childrenOf(node).flatMap((child) => editsOf(child, source))
  // In rows of a table that were written askew, the places of nodes are not sure.
  return WRITTEN.test(source.slice(beg, end)) ? [{ beg, end, text }] : []
}

/** Files of the computer are called as on the screen: where they lie is nobody else's business. */
export const nameLinkedFiles = (markdown: string): string => {
  // The parser counts each line's end as one character.
  const source = markdown.replace(/\r\n?/g, "\n")
  let named = ""
  let done = 0
  for (const { beg, end, text } of parseMarkdown(source).flatMap((node) => editsOf(node, source))) {
    named += source.slice(done, beg) + text
    done = end
  }
  return named + source.slice(done)
}
