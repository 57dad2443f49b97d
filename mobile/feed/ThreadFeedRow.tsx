import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"
import { memo } from "react"
import { ActivityIndicator, View } from "react-native"
import { Reply as ReplyMarkdown } from "../markdown/Reply"
import { UserMessageContent } from "../markdown/UserMessageContent"
import { SymbolView } from "../theme/icons/SymbolView"
import { AppText } from "../theme/text/AppText"
import { AfterAMoment } from "../theme/views/AfterAMoment"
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

function UserMessage({ isSending, message }: Extract<ThreadFeedEntry, { type: "message" }>) {
  const text = message.text.trim()
  return (
    <View className="max-w-[80%] items-end gap-1 self-end">
      <View className="max-w-full gap-1.5 rounded-[20px] bg-user-bubble px-4 py-2.5">
        {text !== "" && <UserMessageContent text={text} />}
        <FileNames names={filesOf(message)} />
      </View>
      {isSending && (
        <AfterAMoment>
          <AppText className="text-xs text-foreground-muted">正在发送…</AppText>
        </AfterAMoment>
      )}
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
