import { View } from "react-native"
import { useMarkdownBaseStyles } from "./text/look/textStyle"
import { hasWideMarkdownBlock } from "./text/runs/wideBlocks"
import { SelectableMarkdownText, type SelectableMarkdownTextProps } from "./text/SelectableMarkdownText"

/** Wider than any screen: what is around it gives it as much as it may. */
const ALL_ROOM = { width: 10_000, maxWidth: "100%" } as const

type UserMessageContentProps = Pick<SelectableMarkdownTextProps, "onLinkPress" | "renderImage" | "skills"> & {
  readonly text: string
}

/** What the user has written, in the colours of the bubble that it stands in. Held, the bubble opens its menu. */
export function UserMessageContent({ text, ...markdown }: UserMessageContentProps) {
  const { user } = useMarkdownBaseStyles()
  return (
    <View style={hasWideMarkdownBlock(text) ? ALL_ROOM : null}>
      <SelectableMarkdownText
        {...markdown}
        markdown={text}
        textStyle={user}
        selectable={false}
        hasSiteIcons
        preserveSoftBreaks
      />
    </View>
  )
}
