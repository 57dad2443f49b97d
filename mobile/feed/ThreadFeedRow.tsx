import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"
import { useAtomValue } from "@effect/atom-react/Hooks"
import { memo } from "react"
import { ActivityIndicator, Pressable, View } from "react-native"
import { Reply as ReplyMarkdown } from "../markdown/Reply"
import { UserMessageContent } from "../markdown/UserMessageContent"
import { takeBackMessage } from "../outbox/delivery/takeBackMessage"
import type { QueuedThreadMessage } from "../outbox/queue/queuedThreadMessage"
import { dispatchingMessageIdsAtom } from "../outbox/queue/threadOutbox"
import { copyTextWithHaptic } from "../theme/copyText"
import { SymbolView } from "../theme/icons/SymbolView"
import { AppText } from "../theme/text/AppText"
import { AfterAMoment } from "../theme/views/AfterAMoment"
import { ControlPillMenu } from "../theme/views/ControlPillMenu"
import type { ThreadFeedEntry } from "./threadFeed"
import type { ThreadFeedActivity } from "./threadFeedSteps"

function FileNames({ names }: { readonly names: ReadonlyArray<string> }) {
  return names.map((name, index) => (
    <View key={index} className="flex-row items-center gap-1.5">
      <SymbolView name="doc.text" size={14} tintColorClassName="accent-icon-muted" />
      <AppText numberOfLines={1} className="min-w-0 shrink text-sm text-foreground-secondary">
        {name}
      </AppText>
    </View>
  ))
}

const filesOf = ({ attachments = [], veskora }: OrchestrationMessage) => [
  ...attachments.map(({ name }) => name),
  ...(veskora?.artifacts ?? []).map(({ title }) => title)
]

/** Of a message that has not reached its thread. */
function PendingMark({ message }: { readonly message: QueuedThreadMessage }) {
  const isOnItsWay = useAtomValue(dispatchingMessageIdsAtom, (ids) => ids.has(message.messageId))
  return (
    <AfterAMoment>
      <AppText className="text-xs text-foreground-muted">{isOnItsWay ? "正在发送…" : "待发送"}</AppText>
    </AfterAMoment>
  )
}

const COPY = { id: "copy", title: "复制", image: "doc.on.doc" } as const
const EDIT = { id: "edit", title: "编辑", image: "square.and.pencil" } as const

function UserMessage({
  acknowledged = false,
  message,
  pendingMessage
}: Extract<ThreadFeedEntry, { type: "message" }>) {
  const text = message.text.trim()
  const waiting = acknowledged ? undefined : pendingMessage
  return (
    <View className="max-w-[80%] items-end gap-1 self-end">
      <ControlPillMenu
        shouldOpenOnLongPress
        longPressHapticStyle="light"
        title="消息"
        actions={waiting === undefined || waiting.creation !== undefined ? [COPY] : [COPY, EDIT]}
        onPressAction={({ nativeEvent }) => {
          if (nativeEvent.event === EDIT.id && waiting !== undefined) void takeBackMessage(waiting)
          else copyTextWithHaptic(message.text)
        }}
      >
        <Pressable className="max-w-full gap-1.5 rounded-[20px] bg-user-bubble px-4 py-2.5">
          {text !== "" && <UserMessageContent text={text} />}
          <FileNames
            names={[...filesOf(message), ...(pendingMessage?.attachments ?? []).map(({ name }) => name)]}
          />
        </Pressable>
      </ControlPillMenu>
      {waiting !== undefined && <PendingMark message={waiting} />}
    </View>
  )
}

function Reply({ message }: { readonly message: OrchestrationMessage }) {
  return (
    <View className="gap-2">
      <ReplyMarkdown text={message.text} messageId={message.id} streaming={message.streaming} />
      <FileNames names={filesOf(message)} />
    </View>
  )
}

function StepMark({ status }: { readonly status: ThreadFeedActivity["status"] }) {
  switch (status) {
    case "running":
      return <ActivityIndicator size="small" className="scale-75" colorClassName="accent-icon-subtle" />
    case "success":
      return <SymbolView name="checkmark" size={13} tintColorClassName="accent-icon-subtle" />
    case "failure":
      return (
        <SymbolView name="exclamationmark.triangle" size={13} tintColorClassName="accent-danger-foreground" />
      )
    case "neutral":
      return <View className="h-1.5 w-1.5 rounded-full bg-icon-subtle" />
  }
}

const STATUS_LABEL: Readonly<Record<ThreadFeedActivity["status"], string | null>> = {
  running: "进行中",
  success: null,
  failure: "失败",
  neutral: null
}

function Step({ activity: { detail, status, summary } }: { readonly activity: ThreadFeedActivity }) {
  return (
    <View
      accessible
      accessibilityLabel={[summary, detail, STATUS_LABEL[status]].filter(Boolean).join("，")}
      className="flex-row items-center gap-2"
    >
      <View className="h-5 w-5 items-center justify-center">
        <StepMark status={status} />
      </View>
      <AppText
        numberOfLines={status === "failure" ? undefined : 1}
        className="min-w-0 flex-1 text-sm text-foreground-secondary"
      >
        {summary}
        {detail !== null && <AppText className="text-sm text-foreground-muted">{` · ${detail}`}</AppText>}
      </AppText>
    </View>
  )
}

/** Draws anew only when its entry is another object. */
export const ThreadFeedRow = memo(function ThreadFeedRow({ entry }: { readonly entry: ThreadFeedEntry }) {
  if (entry.type === "activity") return <Step activity={entry.activity} />
  return entry.message.role === "user" ? <UserMessage {...entry} /> : <Reply message={entry.message} />
})
