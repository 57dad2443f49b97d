import { type ReactNode, useMemo, useState } from "react"
import { useLatest } from "../../theme/presses/useLatest"
import { useLinkOpener } from "../media/opening/useLinkOpener"
import type { NativeMarkdownTextStyle } from "./look/textStyle"
import type { changeNodes } from "./parse/changeNodes"
import { EMPTY_MARKDOWN, growMarkdown } from "./parse/growingMarkdown"
import { nativeMarkdownWithPreservedSoftBreaks } from "./parse/softBreaks"
import type { MentionableSkill } from "./runs/skillMentions"
import { SpokenText } from "./spoken/SpokenText"
import { type MarkdownImageSource, MarkdownTextContext } from "./views/markdownContext"
import { MarkdownDocument } from "./views/MarkdownDocument"

export interface SelectableMarkdownTextProps {
  readonly markdown: string
  /** True while the text is still being written. */
  readonly streaming?: boolean
  readonly textStyle: NativeMarkdownTextStyle
  /** The skills that the text can name with "$". */
  readonly skills?: ReadonlyArray<MentionableSkill>
  /** False if a long press on the text does something else on phones. In a browser any text can be selected. */
  readonly selectable?: boolean
  /**
   * Shows the icons of linked sites. Only for what the user has written: an answer must not decide which hosts are asked
   * about.
   */
  readonly hasSiteIcons?: boolean
  /** Has screen readers read out what is added to the text. */
  readonly isSpoken?: boolean
  /** Keeps the line breaks of the source. */
  readonly preserveSoftBreaks?: boolean
  /** Made by `changeNodes`: what is drawn in place of each block. */
  readonly changeBlock?: ReturnType<typeof changeNodes>
  /** Called with a pressed link, as the text has it, instead of opening the link. */
  readonly onLinkPress?: ((href: string) => void) | undefined
  /** Draws a picture of the text. If it returns nothing, the picture is drawn as usual. */
  readonly renderImage?: ((image: MarkdownImageSource) => ReactNode) | undefined
  readonly marginTop?: number
  readonly marginBottom?: number
}

const NO_SKILLS: ReadonlyArray<MentionableSkill> = []

/** Markdown as a well-set page that can be selected, copied, and read while it grows. */
export function SelectableMarkdownText({
  changeBlock,
  hasSiteIcons = false,
  isSpoken = false,
  markdown,
  marginBottom = 0,
  marginTop = 0,
  preserveSoftBreaks = false,
  renderImage,
  selectable = true,
  skills = NO_SKILLS,
  streaming = false,
  textStyle,
  ...props
}: SelectableMarkdownTextProps) {
  const [known, setKnown] = useState(EMPTY_MARKDOWN)
  const grown = growMarkdown(known, markdown, !streaming)
  if (grown !== known) setKnown(grown)

  const openLink = useLinkOpener()
  const onLinkPress = useLatest(props.onLinkPress ?? openLink)
  const context = useMemo(
    () => ({ textStyle, skills, selectable, hasSiteIcons, onLinkPress, renderImage }),
    [textStyle, skills, selectable, hasSiteIcons, onLinkPress, renderImage]
  )
  const blocks = changeBlock ? grown.blocks.map(changeBlock) : grown.blocks
  return (
    <MarkdownTextContext value={context}>
      <MarkdownDocument
        blocks={preserveSoftBreaks ? blocks.map(nativeMarkdownWithPreservedSoftBreaks) : blocks}
        style={{ marginTop, marginBottom }}
        isGrowing={streaming}
      />
      {isSpoken && <SpokenText grown={grown} />}
    </MarkdownTextContext>
  )
}
