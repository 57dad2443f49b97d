import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { memo } from "react"
import { ActivityIndicator, Pressable, View } from "react-native"
import { useIsBesideList } from "../frame/navigation/selectedThread"
import { joinClasses } from "../theme/joinClasses"
import { relativeTime } from "../theme/relativeTime"
import { AppText } from "../theme/text/AppText"
import {
  activityTime,
  CONVERSATION_STATUS_LABEL,
  resolveConversationStatus,
  type ThreadListV2Status
} from "./status/conversationStatus"

function StatusMark({ status }: { readonly status: ThreadListV2Status }) {
  if (status === "working") return <ActivityIndicator size={12} colorClassName="accent-icon-muted" />
  if (status === "ready") return null
  return (
    <View
      className={joinClasses(
        "h-2 w-2 rounded-full",
        status === "failed" ? "bg-danger-foreground" : "bg-send"
      )}
    />
  )
}

export interface ConversationListRowProps {
  readonly thread: ScopedThreadShell
  readonly now: number
  readonly onSelectThread: (thread: ScopedThreadShell) => void
}

export const ConversationListRow = memo(function ConversationListRow({
  thread,
  now,
  onSelectThread
}: ConversationListRowProps) {
  const status = resolveConversationStatus(thread)
  const isBesideList = useIsBesideList(thread)
  const statusLabel = CONVERSATION_STATUS_LABEL[status]
  const time = relativeTime(activityTime(thread), now)
  return (
    <Pressable
      accessibilityRole="button"
      aria-current={isBesideList || undefined}
      accessibilityLabel={[thread.title, statusLabel, time].filter(Boolean).join("，")}
      onPress={() => onSelectThread(thread)}
      className={joinClasses(
        "min-h-14 flex-row items-center gap-3 px-4 py-2.5 active:bg-subtle",
        isBesideList && "bg-subtle"
      )}
    >
      <View className="min-w-0 flex-1">
        <AppText numberOfLines={1} className="font-orvel-medium text-base">
          {thread.title}
        </AppText>
        <View className="mt-0.5 flex-row items-center gap-1.5">
          <StatusMark status={status} />
          <AppText numberOfLines={1} className="text-sm text-foreground-muted">
            {[statusLabel, time].filter(Boolean).join(" · ")}
          </AppText>
        </View>
      </View>
    </Pressable>
  )
})
