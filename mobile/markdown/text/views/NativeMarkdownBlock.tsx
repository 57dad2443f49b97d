import { memo, type ReactNode } from "react"
import { withoutTags } from "../../../theme/text/htmlText"
import { childrenOf, type MarkdownNode } from "../parse/markdownNode"
import { blockSpacing } from "../runs/chunks"
import { itemNumbers, listMarker } from "../runs/listMarkers"
import type { RunStyle } from "../runs/markdownRun"
import { Box, BulletList, Item, NumberedList, Quote, skippedWhenFar } from "./elements"
import { GROUP_SIZE, inGroups, isSameGroup } from "./groups"
import { useMarkdownText, wordsOf } from "./markdownContext"
import { NativeCodeBlock } from "./NativeCodeBlock"
import { nativeMarkdownSelectableText } from "./nativeMarkdownSelectableText"
import { NativeMixedParagraph } from "./NativeMixedParagraph"
import { NativeTable } from "./NativeTable"
import { ROWS_AT_FIRST, useHasAll } from "./useHasAll"

const hasPicture = (node: MarkdownNode) => childrenOf(node).some(({ type }) => type === "image")

interface ItemProps {
  readonly item: MarkdownNode
  readonly number: number | null
  /** How many lists the item's own list stands in. */
  readonly depth: number
}

const MARKER = { role: "list-marker" } as const

const ListItem = memo(function ListItem({ depth, item, number }: ItemProps) {
  const text = useMarkdownText()
  const [first, ...others] = childrenOf(item)
  // A text stands on one line with its marker, so that both are one line when they are copied.
  const isLine = first?.type === "paragraph" && !hasPicture(first)
  const below = isLine ? others : childrenOf(item)
  return (
    <Item className={depth === 0 ? "relative mt-1.5" : "relative mt-1"}>
      {nativeMarkdownSelectableText(text, {
        as: "span",
        className: "absolute right-full pr-1.5 whitespace-pre tabular-nums",
        around: MARKER,
        runs: [{ ...MARKER, text: `${listMarker(item, number, depth)} ` }]
      })}
      {isLine && nativeMarkdownSelectableText(text, { as: "span", runs: wordsOf(first, text) })}
      {drawBlocks({ blocks: below, before: isLine ? first : undefined, depth: depth + 1 })}
    </Item>
  )
})

interface ItemsProps {
  readonly items: ReadonlyArray<MarkdownNode>
  readonly numbers: ReadonlyArray<number> | null
  readonly depth: number
  readonly className: string
}

/** The markers' width in letters. It has room for at least two figures and a dot, for a box, or for a bullet. */
const markerWidth = ({ items, numbers }: ItemsProps) => {
  if (numbers !== null) return 0.7 + 0.64 * Math.max(2, `${Math.max(...numbers)}`.length)
  return items.some(({ type }) => type === "task_list_item") ? 1.75 : 1.25
}

const ITEM_HEIGHT = 60

/** Some items of a long list. */
const Items = memo(function Items(props: ItemsProps) {
  const { className, depth, items, numbers } = props
  const { fontSize } = useMarkdownText().textStyle
  const List = numbers === null ? BulletList : NumberedList
  return (
    <List
      className={className}
      style={{
        paddingLeft: Math.round(fontSize * markerWidth(props)),
        ...(items.length === GROUP_SIZE && skippedWhenFar(items.length * ITEM_HEIGHT))
      }}
    >
      {items.map((item, index) => (
        <ListItem key={item.beg} item={item} number={numbers?.[index] ?? null} depth={depth} />
      ))}
    </List>
  )
}, isSameGroup)

interface NativeListProps {
  readonly list: MarkdownNode
  readonly depth: number
  readonly className: string
}

/** An item is its sign, its text, and what holds both. */
const PARTS_OF_ITEM = 3

function NativeList({ className, depth, list }: NativeListProps) {
  const items = childrenOf(list)
  const hasAll = useHasAll(items.length * PARTS_OF_ITEM)
  const numbers = itemNumbers(list)
  return inGroups(hasAll ? items : items.slice(0, ROWS_AT_FIRST)).map((group, index) => (
    <Items
      key={index}
      className={index === 0 ? className : ""}
      items={group}
      numbers={numbers && numbers.slice(index * GROUP_SIZE, (index + 1) * GROUP_SIZE)}
      depth={depth}
    />
  ))
}

const HEADINGS = ["h1", "h2", "h3", "h4", "h5", "h6"] as const

interface BlockProps {
  readonly node: MarkdownNode
  readonly className?: string
  readonly depth?: number
}

/** One block, with all that stands in it. */
export const NativeMarkdownBlock = memo(function NativeMarkdownBlock({
  className = "",
  depth = 0,
  node
}: BlockProps) {
  const text = useMarkdownText()
  const { dividerColor, quoteMarkerColor } = text.textStyle
  const children = childrenOf(node)
  switch (node.type) {
    case "heading": {
      const { level = 1 } = node
      const around: RunStyle = { role: "heading", headingLevel: level }
      return nativeMarkdownSelectableText(text, {
        as: HEADINGS[level - 1]!,
        className,
        around,
        runs: wordsOf(node, text, around)
      })
    }
    case "list":
      return <NativeList className={className} list={node} depth={depth} />
    case "code_block":
      return <NativeCodeBlock className={className} code={node} />
    case "table":
      return <NativeTable className={className} table={node} />
    case "blockquote":
      return (
        <Quote className={`border-l-2 pl-3 ${className}`} style={{ borderColor: quoteMarkerColor }}>
          {drawBlocks({ blocks: children })}
        </Quote>
      )
    case "horizontal_rule":
      return <Box className={`h-px ${className}`} style={{ backgroundColor: dividerColor }} />
    case "html_block": {
      const written = withoutTags(node.content ?? "").trim()
      return written && nativeMarkdownSelectableText(text, { className, runs: [{ text: written }] })
    }
    default:
      return hasPicture(node) ? (
        <NativeMixedParagraph className={className} paragraph={node} />
      ) : (
        nativeMarkdownSelectableText(text, { className, runs: wordsOf(node, text) })
      )
  }
})

/** Classes cost a browser less than styles. */
const ROOM: Readonly<Record<number, string>> = { 10: "mt-2.5", 12: "mt-3", 14: "mt-3.5", 20: "mt-5" }

/** The class for the room above a block. Blocks in one item of a list stand closer together. */
const roomAbove = (before: MarkdownNode | undefined, node: MarkdownNode, depth: number) =>
  before !== undefined && depth > 0 ? "mt-1" : (ROOM[blockSpacing(before, node)] ?? "")

interface DrawnBlocks {
  readonly blocks: ReadonlyArray<MarkdownNode>
  /** The block above the first one. */
  readonly before?: MarkdownNode | undefined
  readonly depth?: number
}

export const drawBlocks = ({ before, blocks, depth = 0 }: DrawnBlocks): ReactNode =>
  blocks.map((node, index) => (
    <NativeMarkdownBlock
      key={node.beg}
      node={node}
      className={roomAbove(blocks[index - 1] ?? before, node, depth)}
      depth={depth}
    />
  ))
