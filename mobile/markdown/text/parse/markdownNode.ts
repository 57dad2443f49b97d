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
  /** Where it stands in the source. */
  readonly beg: number
  readonly end: number
  /** Of what holds no other nodes. */
  readonly content?: string
  readonly children?: ReadonlyArray<MarkdownNode>
  /** Of a heading, from 1. */
  readonly level?: number
  readonly ordered?: boolean
  /** Of an item in a list that is ordered, as it is written. */
  readonly number?: number
  /** The item's number is written as "3)", not as "3.". */
  readonly hasBracket?: boolean
  readonly checked?: boolean
  readonly language?: string
  /** Of a code block whose end has been written. */
  readonly isClosed?: boolean
  readonly href?: string
  readonly alt?: string
  readonly title?: string
  readonly isHeader?: boolean
  /** Of a table whose head names one column less than its rows have. */
  readonly lacksFirstName?: boolean
  readonly align?: "left" | "center" | "right"
}

const NONE: ReadonlyArray<MarkdownNode> = []

export const childrenOf = ({ children = NONE }: MarkdownNode): ReadonlyArray<MarkdownNode> => children

export const nodeTextContent = (node: MarkdownNode): string =>
  node.content ?? childrenOf(node).map(nodeTextContent).join("")
