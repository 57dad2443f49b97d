import { type ComponentType, useMemo } from "react"
import { View } from "react-native"
import { splitVeskoraMarkdown } from "./blocks/replySegments"
import { ReplyBlock } from "./cards/ReplyBlock"
import { useMarkdownBaseStyles } from "./text/look/textStyle"
import { SelectableMarkdownText, type SelectableMarkdownTextProps } from "./text/SelectableMarkdownText"

export interface AssistantMarkdownContentProps extends Pick<
  SelectableMarkdownTextProps,
  "skills" | "onLinkPress" | "renderImage"
> {
  readonly text: string
  readonly messageId: string
  /** True while the agent is still writing the message. */
  readonly streaming: boolean
  /** Draws the text between blocks. Only needed if that text can hold more than markdown. */
  readonly Text?: ComponentType<SelectableMarkdownTextProps>
}

/** All that an agent has written in one message: its text, with cards where it wrote blocks. */
export function AssistantMarkdownContent({
  messageId,
  streaming,
  text,
  Text = SelectableMarkdownText,
  ...markdown
}: AssistantMarkdownContentProps) {
  const { assistant } = useMarkdownBaseStyles()
  const segments = useMemo(() => splitVeskoraMarkdown(text, { streaming }), [text, streaming])
  return (
    <View className="gap-2">
      {segments.map((segment, index) =>
        segment.kind === "markdown" ? (
          <Text
            key={segment.start}
            {...markdown}
            markdown={segment.markdown}
            streaming={streaming && index === segments.length - 1}
            textStyle={assistant}
            // Line breaks stay: an agent that lists the parties on lines of their own does not mean one sentence.
            preserveSoftBreaks
          />
        ) : (
          <ReplyBlock key={segment.start} segment={segment} messageId={messageId} streaming={streaming} />
        )
      )}
    </View>
  )
}
