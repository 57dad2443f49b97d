import { useAtomValue } from "@effect/atom-react/Hooks"
import { View } from "react-native"
import { useDeliveryText } from "../../outbox/delivery/useDeliveryText"
import { editingQueuedMessageIdsAtom } from "../../outbox/queue/threadOutboxManager"
import { SymbolView } from "../../theme/icons/SymbolView"
import { ControlPillMenu } from "../../theme/views/menu/ControlPillMenu"
import type { PendingNewTask } from "../tasks/pendingNewTasks"
import { confirmDeletePendingTask } from "../tasks/pendingTaskActions"

export interface PendingTaskRowProps {
  readonly pendingTask: PendingNewTask
  readonly projectTitle: string | null
  readonly environmentLabel: string | null
  readonly onSelectPendingTask: (task: PendingNewTask) => void
}

const KINDS = {
  draft: { state: "草稿", discard: "放弃", hint: "打开新任务编辑器中的草稿", icon: "square.and.pencil" },
  pending: {
    state: "重新连接后发送",
    discard: "删除",
    hint: "电脑重新连接后发送，打开任务可编辑",
    icon: "tray.and.arrow.up"
  }
} as const

/** A task that the user was changing when another screen covered it or the app ended, or in which she has left nothing. */
const HALF_CHANGED = {
  ...KINDS.pending,
  state: "还没改完，打开后发送",
  hint: "打开任务可接着改，离开后发送"
}

/** What a row says of an unsent task, and what a press on it does. */
export const usePendingTaskButton = ({ onSelectPendingTask, pendingTask }: PendingTaskRowProps) => {
  const message = pendingTask.kind === "pending" ? pendingTask.message : undefined
  const isHalfChanged = useAtomValue(
    editingQueuedMessageIdsAtom,
    (ids) => message !== undefined && ids.has(message.messageId)
  )
  const { hint, icon, state } = isHalfChanged ? HALF_CHANGED : KINDS[pendingTask.kind]
  return {
    icon,
    // A half-changed task stays as it is until it is opened, even if it may have arrived before.
    text: useDeliveryText(isHalfChanged ? undefined : message, state),
    button: {
      accessibilityRole: "button",
      accessibilityLabel: pendingTask.title,
      accessibilityHint: hint,
      onPress: () => onSelectPendingTask(pendingTask)
    } as const
  }
}

export const PendingTaskMenu = ({ pendingTask }: { readonly pendingTask: PendingNewTask }) => (
  <ControlPillMenu
    actions={[
      {
        id: "delete",
        title: KINDS[pendingTask.kind].discard,
        image: "trash",
        attributes: { destructive: true }
      }
    ]}
    accessibilityLabel={`更多：${pendingTask.title}`}
    onPressAction={() => confirmDeletePendingTask(pendingTask)}
  >
    <View className="h-11 w-11 items-center justify-center">
      <SymbolView name="ellipsis" size={16} tintColorClassName="accent-icon-muted" />
    </View>
  </ControlPillMenu>
)
