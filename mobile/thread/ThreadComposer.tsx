import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useEffect } from "react"
import { View } from "react-native"
import { ChatComposerFooter } from "../feed/ChatComposerFooter"
import { AppTextInput } from "../theme/text/AppTextInput"
import { ControlPill } from "../theme/views/ControlPill"
import { isSessionRunning } from "./activeWork"
import { afterArrived, withText } from "./messageDraft"
import { sendThreadMessage } from "./sendThreadMessage"
import { stopThread } from "./stopThread"
import { arrivedMessageAtom, threadSessionAtom } from "./threadAtoms"
import { changeThreadMessageDraft, threadMessageDraftAtom } from "./threadMessageDrafts"
import { ThreadSendRejectionBanner } from "./ThreadSendRejectionBanner"
import { openUserInputAtom } from "./userInputAnswers"

export interface ThreadComposerProps {
  readonly thread: ScopedThreadRef
  readonly onSend: () => void
}

/** While the agent works, an empty field offers to stop it, and a text to send that too. */
function Field({ onSend, thread }: ThreadComposerProps) {
  const { sent, text } = useAtomValue(threadMessageDraftAtom(thread))
  const isRunning = isSessionRunning(useAtomValue(threadSessionAtom(thread)))
  const hasContent = text.trim() !== ""
  return (
    <View className="flex-row items-end gap-2 rounded-[24px] border border-composer-border bg-composer-surface p-1.5 pl-3.5">
      <AppTextInput
        accessibilityLabel="消息"
        multiline
        value={text}
        placeholder="继续当前会话…"
        onChangeText={(typed) => changeThreadMessageDraft(thread, (draft) => withText(draft, typed))}
        className="field-sizing-content max-h-40 resize-none min-h-11 flex-1 rounded-none border-0 bg-transparent px-0 py-2.5 outline-none"
      />
      {isRunning && !hasContent ? (
        <ControlPill
          variant="danger"
          icon="stop.fill"
          accessibilityLabel="停止助手"
          onPress={() => void stopThread(thread)}
        />
      ) : (
        <ControlPill
          variant="primary"
          icon="arrow.up"
          accessibilityLabel="发送"
          // The next message waits for the last.
          disabled={!hasContent || sent?.state === "sending"}
          onPress={() => {
            void sendThreadMessage(thread)
            onSend()
          }}
        />
      )}
    </View>
  )
}

export function ThreadComposer(props: ThreadComposerProps) {
  const { thread } = props
  const { environmentId, threadId } = thread
  const rejection = useAtomValue(threadMessageDraftAtom(thread), (draft) => draft.rejection)
  const isAsked = useAtomValue(openUserInputAtom(thread)) !== null
  const arrived = useAtomValue(arrivedMessageAtom(thread))
  useEffect(() => {
    if (arrived === null) return
    changeThreadMessageDraft({ environmentId, threadId }, (draft) => afterArrived(draft, arrived))
  }, [environmentId, threadId, arrived])
  return (
    <>
      {rejection !== null && (
        <ThreadSendRejectionBanner
          reason={rejection}
          onDismiss={() => changeThreadMessageDraft(thread, (draft) => ({ ...draft, rejection: null }))}
        />
      )}
      {/* What was typed before a question came is still there after it. */}
      <View style={{ display: isAsked ? "none" : "flex" }}>
        <Field {...props} />
        <ChatComposerFooter />
      </View>
    </>
  )
}
