import { childrenOf, type MarkdownNode } from "../parse/markdownNode"
import { Box } from "./elements"
import { useMarkdownText, wordsOf } from "./markdownContext"
import { NativeMarkdownImage } from "./NativeMarkdownImage"
import { nativeMarkdownSelectableText } from "./nativeMarkdownSelectableText"

const textsAndPictures = (paragraph: MarkdownNode): ReadonlyArray<MarkdownNode> => {
  const parts: Array<MarkdownNode> = []
  for (const child of childrenOf(paragraph)) {
    const last = parts.at(-1)
    if (child.type === "image") parts.push(child)
    else if (last?.type === "paragraph")
      parts[parts.length - 1] = { ...last, children: [...childrenOf(last), child] }
    else parts.push({ ...paragraph, beg: child.beg, children: [child] })
  }
  return parts
}

interface NativeMixedParagraphProps {
  readonly paragraph: MarkdownNode
  readonly className: string
}

/** Pictures within a paragraph stand between its texts. */
export function NativeMixedParagraph({ className, paragraph }: NativeMixedParagraphProps) {
  const text = useMarkdownText()
  return (
    <Box className={`flex flex-col gap-2 ${className}`}>
      {textsAndPictures(paragraph).map((part) =>
        part.type === "image" ? (
          <NativeMarkdownImage key={part.beg} image={part} />
        ) : (
          nativeMarkdownSelectableText(text, { key: part.beg, runs: wordsOf(part, text) })
        )
      )}
    </Box>
  )
}
