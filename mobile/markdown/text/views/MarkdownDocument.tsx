import { memo, useDeferredValue } from "react"
import { View, type ViewStyle } from "react-native"
import type { MarkdownNode } from "../parse/markdownNode"
import { blockSpacing, nativeMarkdownDocumentChunks } from "../runs/chunks"
import { nativeMarkdownDocumentRuns } from "../runs/documentRuns"
import { isSameGroup } from "./groups"
import { useMarkdownText } from "./markdownContext"
import { NativeMarkdownBlock } from "./NativeMarkdownBlock"
import { nativeMarkdownSelectableText } from "./nativeMarkdownSelectableText"

interface ChunkProps {
  readonly blocks: ReadonlyArray<MarkdownNode>
  readonly isRich: boolean
}

const Chunk = memo(function Chunk({ blocks, isRich }: ChunkProps) {
  const text = useMarkdownText()
  return isRich ? (
    <NativeMarkdownBlock node={blocks[0]!} />
  ) : (
    nativeMarkdownSelectableText(text, { runs: nativeMarkdownDocumentRuns(blocks, text.skills) })
  )
}, isSameGroup)

interface MarkdownDocumentProps {
  readonly blocks: ReadonlyArray<MarkdownNode>
  readonly style: ViewStyle
  /** True while the last block is still being written. */
  readonly isGrowing: boolean
}

/**
 * A phone selects within one text only, so as many blocks as possible are one. Those of a reply become one once it is
 * whole, and as soon as there is time.
 */
export function MarkdownDocument({ blocks, isGrowing, style }: MarkdownDocumentProps) {
  const chunks = nativeMarkdownDocumentChunks(blocks, useDeferredValue(isGrowing))
  return (
    <View className="min-w-0 shrink" style={style}>
      {chunks.map(({ blocks: own, key, kind }, index) => (
        <View key={key} style={{ marginTop: blockSpacing(chunks[index - 1]?.blocks.at(-1), own[0]!) }}>
          <Chunk blocks={own} isRich={kind === "rich"} />
        </View>
      ))}
    </View>
  )
}
