import { type CSSProperties, memo } from "react"
import { textVariables } from "../look/runClasses"
import type { NativeMarkdownTextStyle } from "../look/textStyle"
import type { MarkdownNode } from "../parse/markdownNode"
import { Box, skippedWhenFar } from "./elements"
import { GROUP_SIZE, inGroups, isSameGroup } from "./groups"
import { useMarkdownText } from "./markdownContext"
import type * as Native from "./MarkdownDocument"
import { drawBlocks } from "./NativeMarkdownBlock"

/** The greatest width of a text, in pixels. */
const WIDEST = 728
const MARGINS = 32
const ROOM = 12

const guessedHeight = (blocks: ReadonlyArray<MarkdownNode>, look: NativeMarkdownTextStyle): number => {
  const letters = blocks.at(-1)!.end - blocks[0]!.beg
  const width = Math.min(WIDEST, window.innerWidth - MARGINS)
  return Math.round((letters * look.fontSize * look.lineHeight) / width + blocks.length * ROOM)
}

interface GroupProps {
  readonly blocks: ReadonlyArray<MarkdownNode>
  readonly before: MarkdownNode | undefined
}

const Group = memo(function Group(props: GroupProps) {
  const { blocks } = props
  const { textStyle } = useMarkdownText()
  return (
    <Box style={blocks.length === GROUP_SIZE ? skippedWhenFar(guessedHeight(blocks, textStyle)) : undefined}>
      {drawBlocks(props)}
    </Box>
  )
}, isSameGroup)

/**
 * In a browser the user can select across the whole page, so blocks are elements of their own. They inherit their look from
 * the one around them.
 */
export const MarkdownDocument: typeof Native.MarkdownDocument = ({ blocks, style }) => {
  const { textStyle } = useMarkdownText()
  const groups = inGroups(blocks)
  return (
    <div
      className="select-text font-sans wrap-anywhere whitespace-pre-wrap"
      style={{ ...(style as CSSProperties), ...textVariables(textStyle) }}
    >
      {groups.map((group, index) => (
        <Group key={index} blocks={group} before={groups[index - 1]?.at(-1)} />
      ))}
    </div>
  )
}
