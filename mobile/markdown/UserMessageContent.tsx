import { View } from "react-native"
import { useMarkdownBaseStyles } from "./text/look/textStyle"
import { hasWideMarkdownBlock } from "./text/runs/wideBlocks"
import { SelectableMarkdownText, type SelectableMarkdownTextProps } from "./text/SelectableMarkdownText"

/** Wider than any screen, so that a table gets all the width that its surroundings allow. */
const ALL_ROOM = { width: 10_000, maxWidth: "100%" } as const

type UserMessageContentProps = Pick<SelectableMarkdownTextProps, "onLinkPress" | "renderImage" | "skills"> & {
  readonly text: string
}

/** What the user has written, in the colours of its bubble. It can't be selected, as a long press opens the bubble's menu. */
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
