import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import type { Ref } from "react"
import { MessageExtraContext } from "../../feed/replies/messageExtra"
import { RepliesProvider } from "../../feed/replies/RepliesProvider"
import type { AnswerExporter } from "../../feed/replies/sharing/answerExporter"
import { ThreadFeed } from "../../feed/ThreadFeed"
import { SINGLE_COLUMN_MAX_WIDTH } from "../../frame/workspace/contentGeometry"
import { RichBlockHostProvider } from "../../markdown/cards/host/RichBlockHostProvider"
import type { ConversationScrollRef } from "../../theme/views/conversation/conversationScrollProps"
import { quickBrokenTurnsAtom, quickFeedAtom, quickTurnUpdateAtom } from "../cells/quickChatAtoms"
import { quickChatModelsAtom } from "../cells/quickChatModels"
import { exportQuickDocument } from "../service/exportQuickDocument"
import { startQuickTurn } from "../turns/askQuickly"
import { getQuickTurnUpdate } from "../turns/turnUpdates"
import { QuickConversationContext, quickMessageExtra } from "./QuickMessageExtra"

/** The service makes documents of answers, and needs no computer for that. */
const EXPORTER: AnswerExporter = {
  formats: ["docx", "pdf"],
  unavailable: "",
  folderAt: () => null,
  run: exportQuickDocument
}

const READY = { kind: "ready" } as const

const nothing = () => {}

/** A decision on a card is the next question. */
const sendFromCard = async (conversationId: string, text: string): Promise<string | null> => {
  const { selectedModel } = appAtomRegistry.get(quickChatModelsAtom)
  if (selectedModel === null) return null
  const isTaken = await startQuickTurn({ conversationId, userText: text, model: selectedModel })
  return isTaken ? (getQuickTurnUpdate(conversationId)?.turn.id ?? null) : null
}

/** What was asked on the phone and answered there, drawn as a conversation with an agent is. */
export function QuickConversation({
  bottomInset,
  conversationId,
  listRef,
  title
}: {
  readonly conversationId: string
  readonly title: string
  readonly listRef: Ref<ConversationScrollRef>
  /** The height of what covers the end of the conversation, such as the message field. */
  readonly bottomInset: number
}) {
  const feed = useAtomValue(quickFeedAtom(conversationId))
  const brokenTurns = useAtomValue(quickBrokenTurnsAtom(conversationId))
  const runningSince = useAtomValue(quickTurnUpdateAtom(conversationId), (update) =>
    update?.status === "running" ? update.turn.user.createdAt : null
  )
  const runningTurnId = useAtomValue(quickTurnUpdateAtom(conversationId), (update) =>
    update?.status === "running" ? update.turn.id : null
  )
  return (
    <QuickConversationContext value={conversationId}>
      <MessageExtraContext value={quickMessageExtra}>
        <RichBlockHostProvider
          // The id of no paired computer, so that what only a computer can do is not offered.
          environmentId={EnvironmentId.make(`quick-chat:${conversationId}`)}
          threadId={ThreadId.make(conversationId)}
          feed={feed}
          queuedMessages={[]}
          onSendText={(text) => sendFromCard(conversationId, text)}
        >
          <RepliesProvider
            conversationTitle={title}
            feed={feed}
            unsettledTurnId={runningTurnId}
            exporter={EXPORTER}
          >
            <ThreadFeed
              feed={feed}
              brokenTurns={brokenTurns}
              contentPresentation={READY}
              activeWorkStartedAt={runningSince}
              loadEarlier={null}
              beginsAtTop
              listRef={listRef}
              onEndFollowEnabledChange={nothing}
              contentBottomInset={bottomInset + 8}
              contentMaxWidth={SINGLE_COLUMN_MAX_WIDTH}
            />
          </RepliesProvider>
        </RichBlockHostProvider>
      </MessageExtraContext>
    </QuickConversationContext>
  )
}
