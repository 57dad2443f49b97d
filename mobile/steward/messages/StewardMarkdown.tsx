import { View } from "react-native"
import type { NativeMarkdownTextStyle } from "../../markdown/text/look/textStyle"
import { SelectableMarkdownText } from "../../markdown/text/SelectableMarkdownText"
import { useSansFamily } from "../../theme/sans/useSansFamily"
import { type StewardPalette, useStewardPalette } from "../look/stewardPalette"
import { type StewardTextScale, useStewardTextScale } from "../look/textScale"
import { InlineChoiceBlock } from "./InlineChoiceBlock"
import { splitStewardRichBlocks, type StewardBriefLink } from "./stewardBlocks"
import { StewardBriefBlock } from "./StewardBriefBlock"

const textStyleOf = (
  palette: StewardPalette,
  { markdown }: StewardTextScale,
  fontFamily: string | undefined
): NativeMarkdownTextStyle => ({
  ...markdown,
  fontFamily,
  color: palette.fgPrimary,
  codeColor: palette.fgPrimary,
  strongColor: palette.dark ? "#f8fafc" : "#0f172a",
  mutedColor: palette.fgSecondary,
  citationColor: palette.fgMuted,
  linkColor: palette.signal,
  fileTextColor: palette.signal,
  skillTextColor: palette.signal,
  inlineCodeColor: palette.dark ? "#93c5fd" : "#1d4ed8",
  codeBackgroundColor: palette.dark ? "rgba(255,255,255,0.09)" : "rgba(15,23,42,0.055)",
  codeBlockBackgroundColor: palette.dark ? "rgba(255,255,255,0.05)" : "#f4f7fb",
  quoteMarkerColor: palette.borderStrong,
  dividerColor: palette.borderHairline
})

export interface StewardMarkdownProps {
  readonly content: string
  /** As many rows of a brief are seen until it is opened. */
  readonly maxBriefItems?: number | undefined
  readonly onExpandBrief?: (() => void) | undefined
  readonly onBriefAction?: ((link: StewardBriefLink, label: string) => void) | undefined
  readonly onChoiceSelect?: ((label: string) => void) | undefined
}

/** What the steward has written, with its briefs and offers. Nothing is done to its text: it is copied as it stands. */
export function StewardMarkdown(props: StewardMarkdownProps) {
  const { content, maxBriefItems, onBriefAction, onChoiceSelect, onExpandBrief } = props
  const textStyle = textStyleOf(useStewardPalette(), useStewardTextScale(), useSansFamily())
  const segments = splitStewardRichBlocks(content)
  return (
    <View className="gap-2">
      {segments.map((segment, place) => {
        switch (segment.kind) {
          case "markdown":
            return <SelectableMarkdownText key={place} markdown={segment.text} textStyle={textStyle} />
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
                onSelect={onChoiceSelect}
              />
            )
        }
      })}
    </View>
  )
}
