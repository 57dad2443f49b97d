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

interface Citations {
  /** The numbers of the citations that the message has. */
  readonly cited: ReadonlySet<number>
  /** Shows the citation with this number. */
  readonly reveal: (number: number) => void
}

export const CitationsContext = createContext<Citations>({ cited: new Set(), reveal: () => undefined })

/** The skills of the agent, which replies and questions may mention by name. */
export const ReplySkillsContext = createContext<ReadonlyArray<ServerProviderSkill>>([])

/** The text between the cards of a reply. Markers such as "[1]" in it lead to sources, and its templates can be used. */
export function AssistantMarkdownSegment({ markdown, ...text }: SelectableMarkdownTextProps) {
  const { cited, reveal } = use(CitationsContext)
  const openLink = useLinkOpener() ?? openAddress
  const onLinkPress = (href: string) => {
    const number = parseCitationHref(href)
    if (number === null) openLink(href)
    else reveal(number)
  }
  const skills = use(ReplySkillsContext)
  const { streaming = false } = text
  const linked = linkCitationMarkers(streaming ? withoutHalfDirective(markdown) : markdown, cited)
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
        isSpoken
        skills={skills}
        markdown={renderCodexFileCitationsAsMarkdown(segment.markdown)}
        streaming={streaming && index === segments.length - 1}
        onLinkPress={onLinkPress}
      />
    )
  })
}
