import { withoutTags } from "../../../theme/text/htmlText"
import { outgoingNodes } from "../../export/outgoingNodes"
import { isCitation } from "../../links/linkPresentation"
import { childrenOf, type MarkdownNode } from "../parse/markdownNode"
import { itemNumbers, numberMarker } from "../runs/listMarkers"
import type { NativeMarkdownRun } from "../runs/markdownRun"
import { nativeMarkdownTextRuns } from "../runs/textRuns"

/** Replaces each link to a file by its words and the file's name. The screen only shows the name. */
const wholeNode = outgoingNodes(null)

/** Leaves out struck-out text, as nobody could hear that it no longer holds. Reads a citation as its number: "[1]". */
const wordsOfRun = ({ href = "", strikethrough, text }: NativeMarkdownRun): string => {
  if (strikethrough) return ""
  return isCitation(href) ? `[${href.replace(/\D+/, "")}]` : text
}

/** The words of each node, so that a growing text is not gone through from its beginning for each sentence. */
const known = new WeakMap<MarkdownNode, string>()

const wordsOf = (node: MarkdownNode): string => {
  const words = known.get(node) ?? readWords(node)
  known.set(node, words)
  return words
}

const readWords = (node: MarkdownNode): string => {
  const children = childrenOf(node)
  switch (node.type) {
    case "list": {
      const numbers = itemNumbers(node)
      const items = children.map(wordsOf)
      if (numbers === null) return items.join("\n")
      return items
        .map((item, index) => `${numberMarker(children[index]!, numbers[index]!)} ${item}`)
        .join("\n")
    }
    case "task_list_item":
      return `${node.checked ? "已完成" : "未完成"}：${spokenWords(children)}`
    case "list_item":
    case "blockquote":
    case "table":
      return spokenWords(children)
    case "table_row":
      return children.map(wordsOf).join(" ")
    case "code_block":
      return node.content ?? ""
    case "html_block":
      return withoutTags(node.content ?? "")
    default:
      return nativeMarkdownTextRuns(wholeNode(node)).map(wordsOfRun).join("")
  }
}

/** The words of a text for a screen reader, as they stand on the screen. */
export const spokenWords = (blocks: ReadonlyArray<MarkdownNode>): string => blocks.map(wordsOf).join("\n")
