import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useRef, useState } from "react"
import { View } from "react-native"
import type { ComposerEditorHandle } from "../composer/editor/ComposerEditor"
import { FLOATING_WORKING_CONTROL_COVERAGE } from "../feed/status/FloatingWorkingControl"
import { SINGLE_COLUMN_MAX_WIDTH } from "../frame/workspace/contentGeometry"
import { hasKeyboard, isFocusLost } from "../platform/screen/focus"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { tick } from "../platform/screen/tick"
import { useAppearancePreferences } from "../theme/appearance/appearance"
import { joinClasses } from "../theme/joinClasses"
import { ConversationFrame } from "../theme/views/conversation/ConversationFrame"
import type { ConversationScrollRef } from "../theme/views/conversation/conversationScrollProps"
import { useKeyboardHeight } from "../theme/views/useKeyboardHeight"
import { AgeLine } from "./AgeLine"
import { ThreadComposer } from "./composer/ThreadComposer"
import { threadCreationAtom } from "./creation/threadCreationAtom"
import { ThreadCreationFailedCard } from "./creation/ThreadCreationFailedCard"
import { isThreadFollowedAtom } from "./threadAtoms"
import { ThreadConversation } from "./ThreadConversation"
import { ThreadHeader } from "./ThreadHeader"
import { ThreadRequests } from "./ThreadRequests"
import { ThreadStatus } from "./ThreadStatus"
import { useThreadInView } from "./useThreadInView"

const COMPOSER_MIN_BOTTOM_INSET = 12

/** The height of the line, with a gap to the capsule below it. */
const AGE_LINE_HEIGHT = 34

/**
 * The frame around a conversation, and at its foot whatever the user can say or decide now. Each part reads the cells
 * that it needs; only what concerns several of them at once passes through here.
 */
export function ThreadDetailScreen({ thread }: { readonly thread: ScopedThreadRef }) {
  const { bottom } = useSafeAreaInsets()
  const keyboardHeight = useKeyboardHeight()
  const list = useRef<ConversationScrollRef>(null)
  const field = useRef<ComposerEditorHandle>(null)
  const writeOn = () => requestAnimationFrame(() => field.current?.focusAtEnd())
  const [isEndFollowed, setIsEndFollowed] = useState(true)
  const creation = useAtomValue(threadCreationAtom(thread))
  const isFollowed = useAtomValue(isThreadFollowedAtom(thread))
  const isOnPanel = useAppearancePreferences().materialYouStyleLayoutActive
  useThreadInView(thread)
  return (
    <View className={joinClasses("flex-1", isOnPanel ? "bg-header" : "bg-thread-canvas")}>
      <ThreadHeader thread={thread} />
      <View
        className={joinClasses(
          "min-h-0 flex-1",
          isOnPanel && "overflow-hidden rounded-t-[28px] bg-thread-canvas"
        )}
      >
        <ConversationFrame
          renderConversation={(footHeight) => (
            <ThreadConversation
              thread={thread}
              listRef={list}
              maxWidth={SINGLE_COLUMN_MAX_WIDTH}
              bottomInset={footHeight}
              onEndFollowEnabledChange={setIsEndFollowed}
              onWriteOn={writeOn}
            />
          )}
          panelClassName={isOnPanel ? "bg-composer-panel" : undefined}
          foot={
            <View
              pointerEvents="box-none"
              className="w-full shrink gap-2.5 self-center px-4 pt-1.5"
              style={{
                maxWidth: SINGLE_COLUMN_MAX_WIDTH,
                paddingBottom:
                  keyboardHeight > 0 ? COMPOSER_MIN_BOTTOM_INSET : Math.max(bottom, COMPOSER_MIN_BOTTOM_INSET)
              }}
            >
              <ThreadRequests
                thread={thread}
                onDecided={() => isFocusLost() && writeOn()}
                onRead={() => field.current?.blur()}
              />
              {/* After sending, the conversation scrolls to its end, where the message and its answer appear. */}
              {creation?.outcome?.kind === "failed" ? (
                <ThreadCreationFailedCard message={creation.message} reason={creation.outcome.reason} />
              ) : (
                <ThreadComposer
                  thread={thread}
                  fieldRef={field}
                  onSend={() => {
                    list.current?.scrollToEnd({ animated: false })
                    // The focus returns to the field: the send button that had it is a stop button now.
                    if (hasKeyboard()) writeOn()
                  }}
                />
              )}
            </View>
          }
          renderFloating={(room) => (
            // These are left out where there is little room: they would cover the title or a card.
            <>
              {room >= FLOATING_WORKING_CONTROL_COVERAGE + AGE_LINE_HEIGHT && !isFollowed && (
                <AgeLine thread={thread} />
              )}
              {room >= FLOATING_WORKING_CONTROL_COVERAGE && (
                <ThreadStatus
                  thread={thread}
                  isEndInView={isEndFollowed}
                  onScrollToEnd={() => {
                    tick()
                    void list.current?.scrollToEnd({ animated: true })
                  }}
                />
              )}
            </>
          )}
        />
      </View>
    </View>
  )
}
