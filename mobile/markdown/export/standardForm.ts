import { parseMarkdown } from "../text/parse/growingMarkdown"
import { childrenOf, type MarkdownNode } from "../text/parse/markdownNode"
import { cellsOf, tableCells } from "../text/parse/tableCells"
import { type Edit, edited } from "./edits"

// Marks, tables and quotes as agents write them for Chinese texts, in the form that the standard asks for.

const MARKED = /^(\*\*?)(?!\*)(_+|[“‘「『《【（(]?)([^]*?)(_+|[”’」』》】）)，。、；：！？,.:;!?%]?)\1$/

/** Also the star with which the next mark begins. */
const isLetter = (character = ""): boolean => /[^\s\p{P}\p{S}]|\*/u.test(character)

/** "**原告：**张三" is bold to us alone, "**原告**：张三" to everybody. */
const markEdits = (node: MarkdownNode, source: string): ReadonlyArray<Edit> => {
  const { beg, end } = node
  const within = childrenOf(node).flatMap((child) => markEdits(child, source))
  const isMark = node.type === "bold" || node.type === "italic"
  const [written, mark = "", opening = "", words = "", closing = ""] =
    (isMark && MARKED.exec(source.slice(beg, end))) || []
  if (written === undefined) return within
  // Blanks to be filled in.
  if (words === "") return [{ beg, end, text: opening + closing }]
  const isOpeningOut = opening !== "" && isLetter(source[beg - 1])
  const isClosingOut = closing !== "" && isLetter(source[end])
  return [
    ...(isOpeningOut ? [{ beg, end: beg + mark.length + opening.length, text: opening + mark }] : []),
    ...within,
    ...(isClosingOut ? [{ beg: end - mark.length - closing.length, end, text: mark + closing }] : [])
  ]
}

const rowOf = (cells: ReadonlyArray<string>): string =>
  `| ${cells.map((cell) => cell.replaceAll("|", "\\|")).join(" | ")} |`

/** By the standard, what a row has beyond the names of the columns is left out. */
const tableEdits = ({ beg, end }: MarkdownNode, source: string): ReadonlyArray<Edit> => {
  const [head = "", marks = "", ...lines] = source.slice(beg, end).split("\n")
  const names = cellsOf(head)
  const { lacksFirstName, rows } = tableCells(lines.join("\n"), names.length)
  if (lines.every((line) => cellsOf(line).length <= names.length)) return []
  const begun = lacksFirstName ? [rowOf(["", ...names]), rowOf(["---", ...cellsOf(marks)])] : [head, marks]
  return [{ beg, end, text: [...begun, ...rows.map(rowOf)].join("\n") }]
}

const GOING_ON = new Set<MarkdownNode["type"] | undefined>(["blockquote", "list", "table", "html_block"])

export const inStandardForm = (source: string): string => {
  const blocks = parseMarkdown(source)
  const edits = blocks.flatMap((block, index): ReadonlyArray<Edit> => {
    const { beg, type } = block
    const [indent = ""] = /^[ \t]*/.exec(source.slice(beg, block.end)) ?? []
    // Without an empty line, what follows a quote or a list would belong to it, and a text above a line be a heading.
    const isNext = source[beg - 1] === "\n" && source[beg - 2] !== "\n"
    const isApart = type !== "horizontal_rule" && !GOING_ON.has(blocks[index - 1]?.type)
    return [
      ...(isNext && !isApart ? [{ beg, end: beg, text: "\n" }] : []),
      // Set in by four blanks, a paragraph would be code.
      ...(type === "paragraph" ? [{ beg, end: beg + indent.length, text: "" }] : []),
      ...(type === "table" ? tableEdits(block, source) : markEdits(block, source))
    ]
  })
  return edited(source, edits)
}
