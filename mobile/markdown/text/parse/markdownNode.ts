type MarkdownBlockType =
  | "paragraph"
  | "heading"
  | "list"
  | "list_item"
  | "task_list_item"
  | "blockquote"
  | "code_block"
  | "horizontal_rule"
  | "table"
  | "table_row"
  | "table_cell"
  | "html_block"

type MarkdownInlineType =
  | "text"
  | "bold"
  | "italic"
  | "strikethrough"
  | "link"
  | "image"
  | "code_inline"
  | "html_inline"
  | "soft_break"
  | "line_break"

/** A piece of a markdown text, and what it holds. Characters written as in HTML are the characters that they mean. */
export interface MarkdownNode {
  readonly type: "document" | MarkdownBlockType | MarkdownInlineType
  /** Where the node begins in the source. `end` is the place behind it. */
  readonly beg: number
  readonly end: number
  /** The text of a node that holds no other nodes. */
  readonly content?: string
  readonly children?: ReadonlyArray<MarkdownNode>
  /** The level of a heading, from 1. */
  readonly level?: number
  readonly ordered?: boolean
  /** The number of an item in an ordered list, as it is written. */
  readonly number?: number
  /** True if the item's number is written as "3)", and not as "3.". */
  readonly hasBracket?: boolean
  readonly checked?: boolean
  readonly language?: string
  /** True for a code block whose end has been written. */
  readonly isClosed?: boolean
  readonly href?: string
  readonly alt?: string
  readonly title?: string
  readonly isHeader?: boolean
  /** True for a table whose head names one column less than its rows have. */
  readonly lacksFirstName?: boolean
  readonly align?: "left" | "center" | "right"
}

const NONE: ReadonlyArray<MarkdownNode> = []

export const childrenOf = ({ children = NONE }: MarkdownNode): ReadonlyArray<MarkdownNode> => children

export const nodeTextContent = (node: MarkdownNode): string =>
  node.content ?? childrenOf(node).map(nodeTextContent).join("")
