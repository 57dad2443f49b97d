import { View } from "react-native"
import { AppTextInput } from "../theme/text/AppTextInput"
import { ControlPill } from "../theme/views/ControlPill"

export interface ThreadComposerProps {
  readonly draftMessage: string
  readonly placeholder: string
  /** The agent is at work. */
  readonly running: boolean
  /** The last message is on its way. The next one waits for it. */
  readonly sending: boolean
  readonly onChangeDraftMessage: (text: string) => void
  readonly onSendMessage: () => void
  readonly onStopThread: () => void
}

/** While the agent works, an empty field offers to stop it, and a text to send that too. */
export function ThreadComposer(props: ThreadComposerProps) {
  const { draftMessage, onChangeDraftMessage, placeholder, running, sending } = props
  const hasContent = draftMessage.trim() !== ""
  return (
    <View className="flex-row items-end gap-2 rounded-[24px] border border-composer-border bg-composer-surface p-1.5 pl-3.5">
      <AppTextInput
        accessibilityLabel="消息"
        multiline
        value={draftMessage}
        placeholder={placeholder}
        onChangeText={onChangeDraftMessage}
        className="field-sizing-content max-h-40 resize-none min-h-11 flex-1 rounded-none border-0 bg-transparent px-0 py-2.5 outline-none"
      />
      {running && !hasContent ? (
        <ControlPill
          variant="danger"
          icon="stop.fill"
          accessibilityLabel="停止助手"
          onPress={props.onStopThread}
        />
      ) : (
        <ControlPill
          variant="primary"
          icon="arrow.up"
          accessibilityLabel="发送"
          disabled={!hasContent || sending}
          onPress={props.onSendMessage}
        />
      )}
    </View>
  )
}
