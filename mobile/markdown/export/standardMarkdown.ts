import { parseMarkdown } from "../text/parse/growingMarkdown"
import { childrenOf, type MarkdownNode } from "../text/parse/markdownNode"
import { itemNumbers, listMarker } from "../text/runs/listMarkers"
import { fenceFor, writeInline } from "./writeMarks"

// Whoever makes documents reads markdown by its standard. What we show is written anew for them, from our own reading.

/** Signs that would begin a heading, a quote, a list, a table or a line across. */
const BEGINNING = /^(?:#{1,6}(?=\s|$)|[>|:=]|[-+](?=[-+\s:|]|$)|\d{1,9}(?=[.)](?:\s|$)))/gm

/** Each line stays one, as on the screen. */
const writeLines = (nodes: ReadonlyArray<MarkdownNode>): string =>
  writeInline(nodes)
    .replace(BEGINNING, (sign) => (/\d/.test(sign) ? `${sign}\\` : `\\${sign}`))
    .replaceAll("\n", "  \n")

const writeTable = (table: MarkdownNode): string => {
  const rows = childrenOf(table).map((row) =>
    childrenOf(row).map((cell) =>
      writeInline(childrenOf(cell)).replaceAll("|", "\\|").replaceAll("\n", "<br>")
    )
  )
  const marks = childrenOf(childrenOf(table)[0]!).map(
    ({ align }) => ({ left: ":--", center: ":-:", right: "--:", none: "---" })[align ?? "none"]
  )
  return rows
    .toSpliced(1, 0, marks)
    .map((cells) => `| ${cells.join(" | ")} |`)
    .join("\n")
}

const isText = (node?: MarkdownNode) => node?.type === "paragraph" || node?.type === "html_block"

/** By the standard, a list right below another one goes on with it, and all are counted on from the first number. */
const writeList = (list: MarkdownNode, before: string): string => {
  const numbers = itemNumbers(list)
  const markers = childrenOf(list).map((item, index) => listMarker(item, numbers?.[index] ?? null, 0))
  const isCounted = markers.every((marker, index) => /^\D/.test(marker) || marker === `${index + 1}.`)
  const isApart = numbers !== null && (!isCounted || /^\d+\. /.test(before))
  const items = childrenOf(list).map((item, index) => {
    const children = childrenOf(item)
    const text = writeBlocks(children, true)
    // Then the items are paragraphs, which keep their numbers.
    if (isApart) return markers[index]!.replace(/[.)]$/, "\\$&") + (isText(children[0]) ? " " : "\n\n") + text
    const marker = numbers === null ? (before.startsWith("- ") ? "* " : "- ") : `${index + 1}. `
    const box = item.type === "task_list_item" ? `[${item.checked ? "x" : " "}] ` : ""
    return marker + box + text.replace(/\n(?!\n)/g, `\n${" ".repeat(marker.length)}`)
  })
  return items.join(isApart ? "\n\n" : "\n")
}

const writeBlock = (node: MarkdownNode, before: string): string => {
  const { content = "", language = "", level = 1, type } = node
  switch (type) {
    case "heading": {
      const text = writeInline(childrenOf(node)).replaceAll("\n", " ")
      return `${"#".repeat(level)} ${text.replace(/#+$/, "\\$&")}`
    }
    case "list":
      return writeList(node, before)
    case "table":
      return writeTable(node)
    case "blockquote":
      return writeBlocks(childrenOf(node)).replace(/^/gm, "> ")
    case "code_block": {
      const fence = fenceFor(content, 3)
      return `${fence}${language.replaceAll("`", "")}\n${content}\n${fence}`
    }
    case "horizontal_rule":
      return "___"
    default:
      return writeLines(type === "html_block" ? [node] : childrenOf(node))
  }
}

const writeBlocks = (blocks: ReadonlyArray<MarkdownNode>, isItem = false): string => {
  let text = ""
  let before = ""
  for (const block of blocks) {
    const written = writeBlock(block, before)
    if (written === "") continue
    const isBelow = isItem && /^(?:[-*]|1\.) /.test(written)
    text += (text === "" ? "" : isBelow ? "\n" : "\n\n") + written
    before = written
  }
  return text
}

/** The same text for those who know the standard alone. */
export const standardMarkdown = (markdown: string): string =>
  writeBlocks(parseMarkdown(markdown.replace(/\r\n?/g, "\n")))
