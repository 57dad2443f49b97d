import { useAtomValue } from "@effect/atom-react/Hooks"
import { useDeferredValue, useState } from "react"
import { Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { DecidingView } from "../../theme/presses/DecidingView"
import { NewsGuard } from "../../theme/presses/NewsGuard"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { useMidnight } from "../../theme/time/useNow"
import { ConversationScroll } from "../../theme/views/conversation/ConversationScroll"
import { READING_WIDTH } from "../../theme/views/Screen"
import { usePullToRefresh } from "../../theme/views/usePullToRefresh"
import { queuedIdsAtom, stewardSnapshotAtom } from "../data/stewardCells"
import { noteFocus, refreshSteward, toEnd } from "../desk/deskPresses"
import { holdList, type StewardDesk, useDesk } from "../desk/stewardDesk"
import { useDeskCase } from "../desk/useDeskCase"
import { useStewardRoom } from "../desk/useStewardRoom"
import { StewardText } from "../look/StewardText"
import { useEarlierDays } from "../timeline/useEarlierDays"
import { PickedCardSheet } from "./CardRows"
import type { ChatHost } from "./chatHost"
import {
  type ChatInput,
  type ChatRow,
  chatRows,
  newsOf,
  type PracticeQuickPlay,
  reusedRows
} from "./chatRows"
import { EarlierDays } from "./EarlierDays"
import { StewardChatRow } from "./StewardChatRow"
import { useSpokenAnswer } from "./useSpokenAnswer"
import { useVisibleInput } from "./useVisibleInput"

/** Reuses the objects of the last result that have not changed, so that their rows are not drawn again. */
const reusing = <A,>(reuse: (before: A, next: A) => A, first: A) => {
  let held = first
  return (next: A): A => (held = reuse(held, next))
}

const useRows = (input: ChatInput): ReadonlyArray<ChatRow> => {
  const [reused] = useState(() => reusing(reusedRows, []))
  return reused(chatRows(input))
}

/** The height that is assumed for a row until it is measured. Cards are several times as high as messages. */
const USUAL_ROW_HEIGHT = 160

const keyOf = ({ key }: ChatRow) => key

/** Leads to the latest message. It lies in the margin at the right of the cards, and so covers none of their buttons. */
function JumpButton({ bottom, onPress }: { readonly bottom: number; readonly onPress: () => void }) {
  const palette = useStewardPalette()
  return (
    <View pointerEvents="box-none" style={{ position: "absolute", left: 0, right: 0, bottom }}>
      <View pointerEvents="box-none" className={`${READING_WIDTH} items-end pr-1.5`}>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="回到底部最新消息"
          onPress={onPress}
          className="w-11 items-center gap-0.5 rounded-full px-1 pt-2 pb-2.5 active:opacity-80"
          style={{ backgroundColor: palette.inkAccent, boxShadow: "0 6px 18px rgba(15,23,42,0.2)" }}
        >
          <StewardText
            size={12}
            weight="medium"
            color="inkAccentFg"
            maxFontSizeMultiplier={1}
            style={{ width: 28, textAlign: "center" }}
          >
            回到底部
          </StewardText>
          <SymbolView name="chevron.down" size={13} tintColor={palette.inkAccentFg} />
        </Pressable>
      </View>
    </View>
  )
}

interface StewardChatTabProps {
  readonly desk: StewardDesk
  /** Requests to suggest while no card waits for the lawyer. */
  readonly plays: ReadonlyArray<PracticeQuickPlay>
  readonly isSeen: boolean
}

/** The conversation between the lawyer and the steward, with the steward's cards in it. */
export function StewardChatTab(props: StewardChatTabProps) {
  const { environmentId } = props.desk
  // Scrolling and typing go first: a new answer of the steward may be drawn a moment later.
  const snapshot = useDeferredValue(useAtomValue(stewardSnapshotAtom(environmentId)))
  const queuedIds = useDeferredValue(useAtomValue(queuedIdsAtom(environmentId)))
  return snapshot && <Conversation {...props} snapshot={snapshot} queuedIds={queuedIds} />
}

interface ConversationProps extends StewardChatTabProps, Pick<ChatInput, "queuedIds" | "snapshot"> {}

function Conversation({ desk, isSeen, plays, queuedIds, snapshot }: ConversationProps) {
  const { environmentId } = desk
  const [followsEnd, setFollowsEnd] = useState(true)
  const { bottomClearance, chatClearance, topPadding } = useStewardRoom(desk)
  const { signal } = useStewardPalette()
  const refreshControl = usePullToRefresh(() => refreshSteward(desk), { color: signal, top: topPadding })
  const now = useMidnight(isSeen)
  useSpokenAnswer(snapshot, isSeen)
  const earlier = useEarlierDays(environmentId, snapshot)
  const showInput = useVisibleInput(desk, topPadding)
  const rows = useRows({
    snapshot,
    messages: earlier.messages,
    project: useDeskCase(desk),
    queuedIds,
    expandedIds: useDesk(desk, "expandedIds"),
    showsSnoozed: useDesk(desk, "showsSnoozed"),
    plays,
    now
  })

  const host: ChatHost = {
    desk,
    now,
    onInputFocus: (cardId, input) => {
      showInput(input)
      noteFocus(desk, input && cardId)
    }
  }

  return (
    <View className="min-h-0 flex-1">
      {/* The field moves the cards above it, too: it grows by itself when dictated words arrive. The note that the steward cannot be
          reached moves the cards of all pages. This view is always there, and comes before the other pages. */}
      <NewsGuard news={[newsOf(rows), bottomClearance, topPadding].join(" ")} />
      <ConversationScroll
        ref={(list) => holdList(desk, list)}
        beginsAtTop
        dragClosesKeyboard
        items={rows}
        keyOf={keyOf}
        usualHeight={USUAL_ROW_HEIGHT}
        renderItem={(row) => (
          // Every row, so that a new card takes no press that was going to a link or to a ready-made request.
          <DecidingView className="items-center">
            <View className={`${READING_WIDTH} px-4 py-1.5`}>
              <StewardChatRow row={row} host={host} />
            </View>
          </DecidingView>
        )}
        header={
          <View className="items-center" style={{ paddingTop: topPadding - 12 }}>
            <EarlierDays {...earlier} now={now} />
          </View>
        }
        refreshControl={refreshControl}
        bottomInset={chatClearance + 8}
        onFollowChange={setFollowsEnd}
      />
      {!followsEnd && (
        <JumpButton bottom={chatClearance + 14} onPress={() => toEnd(desk, { animated: true })} />
      )}
      <PickedCardSheet host={host} />
    </View>
  )
}
