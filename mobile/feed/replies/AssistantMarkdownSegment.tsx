import type { ServerProviderSkill } from "@quarnix/contracts/server/providerStatus"
import { createContext, use } from "react"
import { openAddress } from "../../markdown/links/openAddress"
import { useLinkOpener } from "../../markdown/media/opening/useLinkOpener"
import {
  SelectableMarkdownText,
  type SelectableMarkdownTextProps
} from "../../markdown/text/SelectableMarkdownText"
import { ArtifactTemplateCard } from "./ArtifactTemplateCard"
import { linkCitationMarkers, parseCitationHref } from "./citations/citationMarkers"
import { splitCodexArtifactTemplateMarkdown } from "./directives/artifactTemplates"
import { withoutHalfDirective } from "./directives/directives"
import { renderCodexFileCitationsAsMarkdown } from "./directives/fileCitations"
import { useSpoken } from "./spoken/useSpoken"

interface Citations {
  readonly count: number
  /** Shows one of them, counted from 0. */
  readonly reveal: (index: number) => void
}

export const CitationsContext = createContext<Citations>({ count: 0, reveal: () => undefined })

/** What the agent has learnt, and its replies and the lawyer's questions name. */
export const ReplySkillsContext = createContext<ReadonlyArray<ServerProviderSkill>>([])

/** The text between the cards of a reply: its markers lead to sources, and what it offers can be taken up. */
export function AssistantMarkdownSegment({ markdown, ...text }: SelectableMarkdownTextProps) {
  const { count, reveal } = use(CitationsContext)
  const openLink = useLinkOpener() ?? openAddress
  const onLinkPress = (href: string) => {
    const index = parseCitationHref(href)
    if (index === null) openLink(href)
    else reveal(index)
  }
  const skills = use(ReplySkillsContext)
  const { streaming = false } = text
  useSpoken(markdown, streaming)
  const linked = linkCitationMarkers(streaming ? withoutHalfDirective(markdown) : markdown, count)
  const segments = splitCodexArtifactTemplateMarkdown(linked)
  return segments.map((segment, index) => {
    const { sourceOffset } = segment
    if (segment.kind === "artifact-template") {
      return <ArtifactTemplateCard key={sourceOffset} template={segment.template} />
    }
    if (segment.markdown.trim() === "") return null
    return (
      <SelectableMarkdownText
        key={sourceOffset}
        {...text}
        skills={skills}
        markdown={renderCodexFileCitationsAsMarkdown(segment.markdown)}
        streaming={streaming && index === segments.length - 1}
        onLinkPress={onLinkPress}
      />
    )
  })
}
