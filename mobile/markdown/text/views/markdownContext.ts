import { createContext, type ReactNode, use } from "react"
import type { NativeMarkdownTextStyle } from "../look/textStyle"
import type { MarkdownNode } from "../parse/markdownNode"
import type { NativeMarkdownRun, RunStyle } from "../runs/markdownRun"
import { decorateSkillRuns, type MentionableSkill } from "../runs/skillMentions"
import { nativeMarkdownTextRuns } from "../runs/textRuns"

export interface MarkdownImageSource {
  readonly href: string
  readonly alt: string | null
  readonly title: string | null
}

/** What the pieces of one text have in common. It stays the same object while the text grows. */
export interface MarkdownTextContext {
  readonly textStyle: NativeMarkdownTextStyle
  readonly skills: ReadonlyArray<MentionableSkill>
  /** Whether a long press selects text. It counts only on phones, where something else may happen instead. */
  readonly selectable: boolean
  /** Shows the icons of linked sites. The service that provides the icons then learns which hosts are linked. */
  readonly hasSiteIcons: boolean
  /** Called with a pressed link, as it is in the text. Without this, only links out of the app can be pressed. */
  readonly onLinkPress: ((href: string) => void) | undefined
  readonly renderImage: ((image: MarkdownImageSource) => ReactNode) | undefined
}

export const MarkdownTextContext = createContext<MarkdownTextContext | null>(null)

export const useMarkdownText = (): MarkdownTextContext => {
  const value = use(MarkdownTextContext)
  if (value === null) throw new Error("This view belongs into a SelectableMarkdownText.")
  return value
}

/** The contents of a paragraph, heading or cell, with skills marked. */
export const wordsOf = (
  node: MarkdownNode,
  { skills }: MarkdownTextContext,
  around?: RunStyle
): ReadonlyArray<NativeMarkdownRun> => decorateSkillRuns(nativeMarkdownTextRuns(node, around), skills)
