import { useAtomValue } from "@effect/atom-react/Hooks"
import { memo } from "react"
import { ActivityIndicator, View } from "react-native"
import { takeBackMessage } from "../outbox/delivery/takeBackMessage"
import type { QueuedThreadMessage } from "../outbox/queue/queuedThreadMessage"
import { dispatchingMessageIdsAtom } from "../outbox/queue/threadOutbox"
import { SymbolView } from "../theme/icons/SymbolView"
import { AppText } from "../theme/text/AppText"
import { AfterAMoment } from "../theme/views/AfterAMoment"
import { AssistantMessage } from "./replies/AssistantMessage"
import { UserMessage } from "./replies/UserMessage"
import type { ThreadFeedEntry } from "./threadFeed"
import type { ThreadFeedActivity } from "./threadFeedSteps"

/** Of a message that has not reached its thread. */
function PendingMark({ message }: { readonly message: QueuedThreadMessage }) {
  const isOnItsWay = useAtomValue(dispatchingMessageIdsAtom, (ids) => ids.has(message.messageId))
  return (
    <AfterAMoment>
      <AppText className="self-end text-xs text-foreground-muted">
        {isOnItsWay ? "正在发送…" : "待发送"}
      </AppText>
    </AfterAMoment>
  )
}

function OwnMessage({
  acknowledged = false,
  message,
  pendingMessage
}: Extract<ThreadFeedEntry, { type: "message" }>) {
  const waiting = acknowledged ? undefined : pendingMessage
  return (
    <View className="gap-1">
      <UserMessage
        message={message}
        queuedAttachments={pendingMessage?.attachments}
        onEdit={
          waiting === undefined || waiting.creation !== undefined
            ? undefined
            : () => void takeBackMessage(waiting)
        }
      />
      {waiting !== undefined && <PendingMark message={waiting} />}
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
  return entry.message.role === "user" ? (
    <OwnMessage {...entry} />
  ) : (
    <AssistantMessage message={entry.message} />
  )
})
