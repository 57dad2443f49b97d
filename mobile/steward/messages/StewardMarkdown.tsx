import { View } from "react-native"
import { useMarkdownBaseStyles } from "../../markdown/text/look/textStyle"
import { changeNodes } from "../../markdown/text/parse/changeNodes"
import { SelectableMarkdownText } from "../../markdown/text/SelectableMarkdownText"
import { useSansFamily } from "../../theme/sans/useSansFamily"
import { withWholeCounts } from "../rules/wholeNumbers"
import { InlineChoiceBlock } from "./InlineChoiceBlock"
import { splitStewardRichBlocks, type StewardBriefLink } from "./stewardBlocks"
import { StewardBriefBlock } from "./StewardBriefBlock"

export interface StewardMarkdownProps {
  readonly content: string
  /** True while the steward is still writing the message. */
  readonly isGrowing?: boolean
  /** True if there is a later message. */
  readonly hasLaterActivity?: boolean
  /** How many rows of a brief show until it is opened. */
  readonly maxBriefItems?: number | undefined
  readonly onExpandBrief?: (() => void) | undefined
  readonly onBriefAction?: ((link: StewardBriefLink, label: string) => void) | undefined
  readonly onChoiceSelect?: ((label: string) => void) | undefined
  /** The case that the answer to a question in this message will be about. */
  readonly caseTitle?: string | null
}

const withWholeWords = changeNodes((node) => {
  if (node.type === "text") return { ...node, content: withWholeCounts(node.content ?? "") }
  // Left as it is: the text of a link may be an address.
  return node.type === "link" ? node : undefined
})

/** What the steward has written, with its briefs and offers. */
export function StewardMarkdown(props: StewardMarkdownProps) {
  const { caseTitle = null, content, hasLaterActivity = false, isGrowing = false, maxBriefItems } = props
  const { onBriefAction, onChoiceSelect, onExpandBrief } = props
  const textStyle = { ...useMarkdownBaseStyles().assistant, fontFamily: useSansFamily() }
  const segments = splitStewardRichBlocks(content, { isGrowing })
  const questions = segments.flatMap((segment) => (segment.kind === "choice" ? segment.questions : []))
  return (
    <View className="gap-2">
      {segments.map((segment, place) => {
        switch (segment.kind) {
          case "markdown":
            return (
              <SelectableMarkdownText
                key={place}
                markdown={segment.text}
                changeBlock={withWholeWords}
                textStyle={textStyle}
              />
            )
          case "brief":
            return (
              <StewardBriefBlock
                key={place}
                title={segment.title}
                items={segment.items}
                maxVisible={maxBriefItems}
                onExpand={onExpandBrief}
                onAction={onBriefAction}
              />
            )
          case "choice":
            return (
              <InlineChoiceBlock
                key={place}
                reason={segment.reason}
                questions={segment.questions}
                namesQuestion={questions.length > 1 || hasLaterActivity}
                caseTitle={caseTitle}
                onSelect={onChoiceSelect}
              />
            )
        }
      })}
    </View>
  )
}
