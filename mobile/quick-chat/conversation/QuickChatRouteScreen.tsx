import { useAtomRefresh, useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation, useRoute } from "@react-navigation/native"
import { useEffect, useRef, useState } from "react"
import { View } from "react-native"
import { beginQuestion } from "../../composer/beginQuestion"
import { ChatComposerFooter } from "../../feed/ChatComposerFooter"
import { OpeningConversation } from "../../feed/OpeningConversation"
import { ChatContextChips } from "../../feed/replies/chat/ChatContextChips"
import { SINGLE_COLUMN_MAX_WIDTH } from "../../frame/workspace/contentGeometry"
import { ChoiceDockProvider, ChoiceDockSlot } from "../../markdown/cards/choice/ChoiceDock"
import { composerDraftOf, isComposerDraftEmpty } from "../../outbox/drafts/composerDraft"
import { composerDraftsAtom } from "../../outbox/drafts/composerDrafts"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { ConversationFrame } from "../../theme/views/conversation/ConversationFrame"
import type { ConversationScrollRef } from "../../theme/views/conversation/conversationScrollProps"
import { EmptyScreen, WaitingScreen } from "../../theme/views/EmptyState"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"
import { useKeyboardHeight } from "../../theme/views/useKeyboardHeight"
import { quickConversationAtom, quickTurnsAtom } from "../cells/quickChatAtoms"
import { QuickComposer } from "../composer/QuickComposer"
import { quickConversationDisplayTitle } from "../conversations/conversationTexts"
import { lastAttempts } from "../feed/lastAttempts"
import { askQuickly } from "../turns/askQuickly"
import { stopQuickTurn } from "../turns/runQuickTurn"
import { LastTurnBanner } from "./LastTurnBanner"
import { QuickChatSettings } from "./QuickChatSettings"
import { QuickConversation } from "./QuickConversation"
import { quickDraftKey } from "./quickDraftKeys"
import { closedByComputersAtom, rescueQuickDraft } from "./rescueDraft"
import { TransferredConversation } from "./TransferredConversation"

const COMPOSER_MIN_BOTTOM_INSET = 12

const placeholder = () => "继续当前会话…"

function Foot({ conversationId, onSent }: { readonly conversationId: string; readonly onSent: () => void }) {
  const isRunning = useAtomValue(quickTurnsAtom(conversationId), (turns) =>
    turns.some(({ status }) => status === "running")
  )
  const materialCount = useAtomValue(quickTurnsAtom(conversationId), (turns) =>
    lastAttempts(turns).reduce((count, { turn }) => count + turn.user.attachments.length, 0)
  )
  return (
    <>
      <LastTurnBanner conversationId={conversationId} />
      <View className="min-h-0 shrink">
        <ChatContextChips materialCount={materialCount} />
        <QuickComposer
          draftKey={quickDraftKey(conversationId)}
          placeholder={placeholder}
          isRunning={isRunning}
          onStop={() => stopQuickTurn(conversationId)}
          onSend={async (question) => {
            const isTaken = await askQuickly(conversationId, question)
            if (isTaken) onSent()
            return isTaken
          }}
        />
        <ChatComposerFooter />
      </View>
    </>
  )
}

function Chat({ conversation }: { readonly conversation: { readonly id: string; readonly title: string } }) {
  const goBack = useGoBack("chats")
  const { bottom } = useSafeAreaInsets()
  const keyboardHeight = useKeyboardHeight()
  const list = useRef<ConversationScrollRef>(null)
  const [isOpen, setIsOpen] = useState(false)
  const { id, title } = conversation
  return (
    <View className="flex-1 bg-thread-canvas">
      <AndroidScreenHeader
        title={quickConversationDisplayTitle(title)}
        onBack={goBack}
        actions={[{ accessibilityLabel: "会话设置", icon: "ellipsis", onPress: () => setIsOpen(true) }]}
      />
      <QuickChatSettings conversation={conversation} visible={isOpen} onClose={() => setIsOpen(false)} />
      <ConversationFrame
        renderConversation={(footHeight) => (
          <QuickConversation conversationId={id} title={title} listRef={list} bottomInset={footHeight} />
        )}
        foot={
          <View
            pointerEvents="box-none"
            className="min-h-0 w-full shrink gap-2.5 self-center px-4 pt-1.5"
            style={{
              maxWidth: SINGLE_COLUMN_MAX_WIDTH,
              paddingBottom:
                keyboardHeight > 0 ? COMPOSER_MIN_BOTTOM_INSET : Math.max(bottom, COMPOSER_MIN_BOTTOM_INSET)
            }}
          >
            {/* What is asked stays in sight when its message scrolls away. */}
            <ChoiceDockSlot />
            <Foot conversationId={id} onSent={() => list.current?.scrollToEnd({ animated: false })} />
          </View>
        }
      />
    </View>
  )
}

/**
 * Whether a computer has deleted the conversation or moved it into a case. A question that was sent at that moment comes
 * back into the field, which is no longer shown, and is moved from there to the field for new conversations.
 */
function useClosure(id: string) {
  const closure = useAtomValue(closedByComputersAtom, (closed) => closed.get(id))
  const hasDraft = useAtomValue(
    composerDraftsAtom,
    (drafts) => !isComposerDraftEmpty(composerDraftOf(drafts, quickDraftKey(id)))
  )
  useEffect(() => {
    if (closure !== undefined && hasDraft) void rescueQuickDraft(id, closure)
  }, [closure, hasDraft, id])
  return closure
}

/** One conversation with the phone's own assistant. */
export default function QuickChatRouteScreen() {
  const id = useRouteText("QuickChat")("conversationId") ?? ""
  const { error, isRead, value } = useAtomValue(quickConversationAtom(id))
  const readAgain = useAtomRefresh(quickConversationAtom(id))
  const closure = useClosure(id)
  const goBack = useGoBack("chats")
  const navigation = useNavigation()
  const { shownFirst } = useRoute().params as ReactNavigation.RootParamList["QuickChat"]
  if (value?.transferredTo) {
    return <TransferredConversation id={id} title={value.meta.title} transfer={value.transferredTo} />
  }
  if (value !== null) {
    return (
      <ChoiceDockProvider key={id}>
        <Chat conversation={value.meta} />
      </ChoiceDockProvider>
    )
  }
  if (!isRead) {
    return shownFirst ? (
      <OpeningConversation shownFirst={shownFirst} onBack={goBack} />
    ) : (
      <WaitingScreen screenTitle="对话" onBack={goBack} />
    )
  }
  return (
    <EmptyScreen
      screenTitle="对话"
      onBack={goBack}
      title="无法打开这条对话"
      detail={error ?? (closure === undefined ? "对话不存在。" : `它已在电脑上${closure}。`)}
      actionLabel={error === null ? "新对话" : "重试"}
      onAction={error === null ? () => beginQuestion(navigation, { kind: "quick" }) : readAgain}
    />
  )
}
