import type { VeskoraMessageCitation } from "@quarnix/contracts/orchestration/messageMeta"
import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"
import { use, useMemo, useState } from "react"
import { View } from "react-native"
import { AssistantMarkdownContent } from "../../markdown/AssistantMarkdownContent"
import { MarkdownFilesContext } from "../../markdown/media/markdownFiles"
import { renderAssistantCitationsAsText } from "../../outbox/quotes/assistantCitations"
import { tick } from "../../platform/screen/tick"
import { AssistantMessageActionRow } from "./actions/AssistantMessageActionRow"
import { CitationsContext, AssistantMarkdownSegment } from "./AssistantMarkdownSegment"
import { MessageAttachments } from "./attachments/MessageAttachments"
import { AssistantArtifactCards } from "./citations/AssistantArtifactCards"
import { AssistantCitationCards } from "./citations/AssistantCitationCards"
import { groupCitationCards } from "./citations/citationCards"
import { CitationSheet } from "./citations/CitationSheet"
import { MessageExtraContext } from "./messageExtra"
import { useRepliesState } from "./repliesStore"

const NO_CITATIONS: ReadonlyArray<VeskoraMessageCitation> = []

interface CitedAssistantMarkdownProps {
  readonly message: OrchestrationMessage
  readonly citations: ReadonlyArray<VeskoraMessageCitation>
}

function CitedAssistantMarkdown({
  citations,
  message: { id, streaming, text }
}: CitedAssistantMarkdownProps) {
  const [revealed, setRevealed] = useState<{ readonly number: number; readonly isVisible: boolean } | null>(
    null
  )
  const groups = useMemo(() => groupCitationCards(citations), [citations])
  const context = useMemo(
    () => ({
      cited: new Set(groups.flatMap(({ entries }) => entries.map(({ number }) => number))),
      reveal: (number: number) => {
        tick()
        setRevealed({ number, isVisible: true })
      }
    }),
    [groups]
  )
  const group =
    revealed && groups.find(({ entries }) => entries.some(({ number }) => number === revealed.number))
  return (
    <CitationsContext value={context}>
      <AssistantMarkdownContent
        text={renderAssistantCitationsAsText(text)}
        messageId={id}
        streaming={streaming}
        Text={AssistantMarkdownSegment}
      />
      {group && (
        <CitationSheet
          group={group}
          entry={group.entries.find(({ number }) => number === revealed.number)!}
          visible={revealed.isVisible}
          onClose={() => setRevealed({ ...revealed, isVisible: false })}
        />
      )}
    </CitationsContext>
  )
}

/** What the agent has said, with all that belongs to it. */
export function AssistantMessage({ message }: { readonly message: OrchestrationMessage }) {
  const { attachments = [], id, text, veskora } = message
  const { artifacts = [], citations = NO_CITATIONS } = veskora ?? {}
  const extraOf = use(MessageExtraContext)
  const isFinal = useRepliesState(({ finalIds }) => finalIds.has(id))
  const files = use(MarkdownFilesContext)
  const ownFiles = useMemo(() => files && { ...files, mentionedIn: id }, [files, id])
  return (
    <MarkdownFilesContext value={ownFiles}>
      <View role="article" aria-label="梧岚" className="gap-2">
        {text.trim() !== "" && <CitedAssistantMarkdown message={message} citations={citations} />}
        <MessageAttachments attachments={attachments} />
        <AssistantArtifactCards artifacts={artifacts} />
        {isFinal && <AssistantCitationCards citations={citations} />}
        {isFinal && <AssistantMessageActionRow message={message} />}
        {isFinal && extraOf(id)}
      </View>
    </MarkdownFilesContext>
  )
}
