import { parseMarkdown } from "../text/parse/growingMarkdown"
import { childrenOf, type MarkdownNode } from "../text/parse/markdownNode"
import { itemNumbers, listMarker } from "../text/runs/listMarkers"
import { outgoingNodes } from "./outgoingNodes"
import { BESIDE, fenceFor, writeInline, writtenAddress } from "./writeMarks"

// Programs that make documents read markdown strictly by its standard, and this app reads it more loosely. So what the app
// shows is written anew, in a form that means the same to both.

/** Signs that would begin a heading, a quote, a list, a table or a line across. */
const BEGINNING = /^(?:#{1,6}(?=\s|$)|[>|:=]|[-+](?=[-+\s:|]|$)|\d{1,9}(?=[.)](?:\s|$)))/gm

/** Writes inline nodes with all their line breaks, as on the screen. */
const writeLines = (nodes: ReadonlyArray<MarkdownNode>): string =>
  writeInline(nodes)
    .replace(BEGINNING, (sign) => (/\d/.test(sign) ? `${sign}\\` : `\\${sign}`))
    .replaceAll("\n", "  \n")

/** A picture has its lines to itself, and what it shows stands below it, as on the screen. */
const writeParagraph = (nodes: ReadonlyArray<MarkdownNode>): string => {
  const place = nodes.findIndex(({ type }) => type === "image")
  if (place < 0) return writeLines(nodes)
  const { alt, href = "", title } = nodes[place]!
  const name = writeLines([{ type: "text", beg: 0, end: 0, content: alt ?? title ?? "" }])
  const picture = `![](${writtenAddress(href)})`
  return [
    writeLines(nodes.slice(0, place)),
    name === "" ? picture : `${picture}  \n${name}`,
    writeParagraph(nodes.slice(place + 1))
  ]
    .filter((text) => text !== "")
    .join("\n\n")
}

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

/** Two full-width spaces. By the standard, ordinary spaces at the beginning of a line do not count. */
const INSET = "\u3000\u3000"

/**
 * By the standard, a list right below another one goes on with it, and all are counted on from the first number. Where that
 * would be wrong, items are paragraphs, which keep their numbers, and so are those of the lists in them.
 */
const writeList = (list: MarkdownNode, before: string, inset: string): string => {
  const numbers = itemNumbers(list)
  const markers = childrenOf(list).map((item, index) => listMarker(item, numbers?.[index] ?? null, 0))
  const isCounted = markers.every((marker, index) => /^\D/.test(marker) || marker === `${index + 1}.`)
  const isApart = inset !== "" || (numbers !== null && (!isCounted || /^\d+\. /m.test(before)))
  const items = childrenOf(list).map((item, index) => {
    const children = childrenOf(item)
    const text = writeBlocks(children, { isItem: true, inset: isApart ? inset + INSET : "" })
    if (isApart) {
      const marker = markers[index]!.replace(/[.)]$/, "\\$&")
      return (inset + marker + (isText(children[0]) ? " " : "\n\n") + text).trimEnd()
    }
    const marker = numbers === null ? (/^- /m.test(before) ? "* " : "- ") : `${index + 1}. `
    const box = item.type === "task_list_item" ? `[${item.checked ? "x" : " "}] ` : ""
    // With nothing or a space behind it, "[ ]" would not be a box, and "-" would turn the line above into a heading.
    const begun = /^\S/.test(text) ? text : BESIDE + text
    return marker + box + begun.replace(/\n(?!\n)/g, `\n${" ".repeat(marker.length)}`)
  })
  return items.join(isApart ? "\n\n" : "\n")
}

const writeBlock = (node: MarkdownNode, before: string, inset: string): string => {
  const { content = "", language = "", level = 1, type } = node
  switch (type) {
    case "heading": {
      const text = writeInline(childrenOf(node)).replaceAll("\n", " ")
      return `${"#".repeat(level)} ${text.replace(/#+$/, "\\$&")}`
    }
    case "list":
      return writeList(node, before, inset)
    case "table":
      return writeTable(node)
    case "blockquote":
      return writeBlocks(childrenOf(node)).replace(/^/gm, "> ")
    case "code_block": {
      const fence = fenceFor(content, 3)
      return `${fence}${language.replaceAll("`", "")}\n${content.replace(/\n$/, "")}\n${fence}`
    }
    case "horizontal_rule":
      return "___"
    case "html_block":
      return writeLines([{ ...node, type: "html_inline" }])
    default:
      return writeParagraph(childrenOf(node))
  }
}

interface Surroundings {
  readonly isItem?: boolean
  /** The indentation of a list inside an item that is written as a paragraph. */
  readonly inset?: string
}

const writeBlocks = (
  blocks: ReadonlyArray<MarkdownNode>,
  { inset = "", isItem = false }: Surroundings = {}
): string => {
  let text = ""
  let before = ""
  for (const block of blocks) {
    const written = writeBlock(block, before, inset)
    if (written === "") continue
    const isBelow = isItem && /^(?:[-*]|1\.) /.test(written)
    text += (text === "" ? "" : isBelow ? "\n" : "\n\n") + written
    before = written
  }
  return text
}

/**
 * Joins texts into one, in standard markdown. With the case's folder, pictures that lie in it stay pictures: only the case's
 * own computer finds them.
 */
export const standardMarkdown = (texts: ReadonlyArray<string>, caseFolder: string | null): string =>
  writeBlocks(
    texts.flatMap((text) => parseMarkdown(text.replace(/\r\n?/g, "\n"))).map(outgoingNodes(caseFolder))
  )
