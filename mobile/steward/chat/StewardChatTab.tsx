import { reuseUnchanged } from "@quarnix/client-runtime/state/reuseUnchanged"
import type {
  VeskoraAssistantCard,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import type { VeskoraCaseListEntry } from "@quarnix/contracts/product/caseMethods"
import { type RefObject, useDeferredValue, useState } from "react"
import { Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { ConversationScroll } from "../../theme/views/conversation/ConversationScroll"
import type { ConversationScrollRef } from "../../theme/views/conversation/conversationScrollProps"
import { useMidnight } from "../../theme/time/useNow"
import { READING_WIDTH } from "../../theme/views/Screen"
import { usePullToRefresh } from "../../theme/views/usePullToRefresh"
import { StewardText } from "../look/StewardText"
import { useStewardPalette } from "../look/stewardPalette"
import type { StewardBriefLink } from "../messages/stewardBlocks"
import type { AssistantActionPolicy } from "../rules/cardActions"
import { useEarlierDays } from "../timeline/useEarlierDays"
import { CardCaseSheet } from "./CardRows"
import type { ChatHost } from "./chatHost"
import { type ChatInput, type ChatRow, chatRows, type QuickPlay, reusedRows } from "./chatRows"
import { EarlierDays } from "./EarlierDays"
import { type AskedSteward, retrySteward, stopSteward } from "./pressing"
import { StewardChatRow } from "./StewardChatRow"
import { useVisibleInput } from "./useVisibleInput"

interface StewardChatTabProps {
  readonly steward: AskedSteward
  readonly snapshot: VeskoraAssistantSnapshot
  readonly queuedIds: ReadonlyArray<string>
  readonly policy: AssistantActionPolicy
  /** The only case of which cards are shown. */
  readonly project: { readonly id: string; readonly title: string } | null
  /** All cases of the computer. */
  readonly cases: ReadonlyArray<VeskoraCaseListEntry>
  readonly plays: ReadonlyArray<QuickPlay>
  readonly listRef: RefObject<ConversationScrollRef | null>
  readonly isSeen: boolean
  readonly topPadding: number
  /** Kept free for what floats over the end. */
  readonly bottomClearance: number
  readonly onRefresh: () => Promise<unknown>
  readonly onSend: (text: string) => void
  readonly onBriefAction: (link: StewardBriefLink) => void
  readonly onFocusProject: (projectId: string) => void
  readonly onLeaveCase: () => void
  readonly onOpenPrompts: () => void
  /** Called with the id of the card whose field has the focus, or with null once none has. */
  readonly onInlineInputFocusChange: (cardId: string | null) => void
}

/** Gives the objects of the last result again wherever nothing has changed, so that their rows are not drawn anew. */
const reusing = <A,>(reuse: (before: A, next: A) => A, first: A) => {
  let held = first
  return (next: A): A => (held = reuse(held, next))
}

/** The same object for as long as its content stays the same. Only for values that JSON can hold. */
const useUnchanged = <A,>(value: A): A => {
  const [reused] = useState(() => reusing<A>(reuseUnchanged, value))
  return reused(value)
}

const useRows = (input: ChatInput): ReadonlyArray<ChatRow> => {
  const [reused] = useState(() => reusing(reusedRows, []))
  return reused(chatRows(input))
}

/** Cards are several times as high as what is said between them. */
const USUAL_ROW_HEIGHT = 160

const keyOf = ({ key }: ChatRow) => key

function JumpButton({ bottom, onPress }: { readonly bottom: number; readonly onPress: () => void }) {
  const palette = useStewardPalette()
  return (
    <View pointerEvents="box-none" style={{ position: "absolute", left: 0, right: 0, bottom }}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="回到底部最新消息"
        onPress={onPress}
        className="min-h-11 flex-row items-center gap-1.5 self-center rounded-full px-4 active:opacity-80"
        style={{ backgroundColor: palette.inkAccent, boxShadow: "0 6px 18px rgba(15,23,42,0.2)" }}
      >
        <SymbolView name="chevron.down" size={13} tintColor={palette.inkAccentFg} />
        <StewardText size={13} weight="medium" color="inkAccentFg">
          回到底部
        </StewardText>
      </Pressable>
    </View>
  )
}

/** The conversation between the lawyer and the steward, with the steward's cards in it. */
export function StewardChatTab(props: StewardChatTabProps) {
  const { bottomClearance, cases, listRef, onInlineInputFocusChange, project, steward } = props
  // Scrolling and typing go first: a new answer of the steward may be drawn a moment later.
  const snapshot = useDeferredValue(props.snapshot)
  const queuedIds = useDeferredValue(props.queuedIds)
  const [expandedIds, setExpandedIds] = useState<ReadonlySet<string>>(new Set())
  const [showsSnoozed, setShowsSnoozed] = useState(false)
  const [pickingFor, setPickingFor] = useState<VeskoraAssistantCard | null>(null)
  const [followsEnd, setFollowsEnd] = useState(true)
  const { signal } = useStewardPalette()
  const refreshControl = usePullToRefresh(props.onRefresh, { color: signal, top: props.topPadding })
  const now = useMidnight(props.isSeen)
  const earlier = useEarlierDays(steward.environmentId, snapshot, steward.reachable)
  const showInput = useVisibleInput(listRef, props.topPadding)
  const policy = useUnchanged(props.policy)
  const reached = useUnchanged(steward)
  const causes = useUnchanged(
    Object.fromEntries(cases.map(({ causeOfAction, projectId }) => [projectId, causeOfAction]))
  )
  const rows = useRows({
    snapshot,
    messages: earlier.messages,
    project,
    queuedIds,
    expandedIds,
    showsSnoozed,
    plays: props.plays,
    now
  })

  const onToggleMessage = (messageId: string) =>
    // Its beginning stays where it is, however much text comes or goes below.
    listRef.current?.keepInPlace(`msg-${messageId}`, () =>
      setExpandedIds((ids) => {
        const next = new Set(ids)
        if (!next.delete(messageId)) next.add(messageId)
        return next
      })
    )
  const toEnd = () => listRef.current?.scrollToEnd({ animated: true })

  const host: ChatHost = {
    steward: reached,
    now,
    policy,
    causes,
    onFocusProject: project === null ? props.onFocusProject : undefined,
    onSend: props.onSend,
    onToggleMessage,
    onToggleSnoozed: () => setShowsSnoozed((shown) => !shown),
    onBriefAction: props.onBriefAction,
    onPickCase: setPickingFor,
    onInputFocus: (cardId, input) => {
      showInput(input)
      onInlineInputFocusChange(input && cardId)
    },
    onRetry: () => void retrySteward(reached),
    onStop: () => void stopSteward(reached),
    onLeaveCase: props.onLeaveCase,
    onOpenPrompts: props.onOpenPrompts
  }

  return (
    <View className="min-h-0 flex-1">
      <ConversationScroll
        ref={listRef}
        beginsAtTop
        items={rows}
        keyOf={keyOf}
        usualHeight={USUAL_ROW_HEIGHT}
        renderItem={(row) => (
          <View className="items-center">
            <View className={`${READING_WIDTH} px-4 py-1.5`}>
              <StewardChatRow row={row} host={host} />
            </View>
          </View>
        )}
        header={
          <View className="items-center" style={{ paddingTop: props.topPadding - 12 }}>
            <EarlierDays {...earlier} />
          </View>
        }
        refreshControl={refreshControl}
        bottomInset={bottomClearance + 8}
        onFollowChange={setFollowsEnd}
      />
      {!followsEnd && <JumpButton bottom={bottomClearance + 14} onPress={toEnd} />}
      {pickingFor !== null && (
        <CardCaseSheet card={pickingFor} host={host} onClose={() => setPickingFor(null)} />
      )}
    </View>
  )
}
