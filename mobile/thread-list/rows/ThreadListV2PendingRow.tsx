import { memo } from "react"
import { Pressable, View } from "react-native"
import { useDeliveryText } from "../../outbox/delivery/useDeliveryText"
import { SymbolView } from "../../theme/icons/SymbolView"
import { RowText, RowTextWithEnd } from "../../theme/text/AppText"
import { ControlPillMenu } from "../../theme/views/menu/ControlPillMenu"
import type { MenuActionItem } from "../../theme/views/menu/menuActions"
import type { PendingNewTask } from "../tasks/pendingNewTasks"
import { confirmDeletePendingTask } from "../tasks/pendingTaskActions"

const KINDS = {
  draft: { state: "草稿", discard: "放弃", hint: "打开新任务编辑器中的草稿", icon: "square.and.pencil" },
  pending: {
    state: "重新连接后发送",
    discard: "删除",
    hint: "电脑重新连接后发送，打开任务可编辑",
    icon: "tray.and.arrow.up"
  }
} as const

/** A task that only this phone knows of. */
export const ThreadListV2PendingRow = memo(function ThreadListV2PendingRow({
  environmentLabel,
  onSelectPendingTask,
  pendingTask,
  projectTitle
}: {
  readonly pendingTask: PendingNewTask
  readonly projectTitle: string | null
  readonly environmentLabel: string | null
  readonly onSelectPendingTask: (task: PendingNewTask) => void
}) {
  const { discard, hint, icon, state } = KINDS[pendingTask.kind]
  const isQueued = pendingTask.kind === "pending"
  const text = useDeliveryText(isQueued ? pendingTask.message : undefined, state)
  const menu: ReadonlyArray<MenuActionItem> = [
    { id: "delete", title: discard, image: "trash", attributes: { destructive: true } }
  ]
  return (
    <View className="flex-row items-center">
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={pendingTask.title}
        accessibilityHint={hint}
        onPress={() => onSelectPendingTask(pendingTask)}
        className="min-h-16 min-w-0 flex-1 flex-row items-center active:bg-subtle"
      >
        <View className="w-9 items-center">
          <SymbolView name={icon} size={15} tintColorClassName="accent-icon-muted" />
        </View>
        <View className="min-w-0 flex-1 py-2.5">
          <RowText className="font-orvel-medium text-base">{pendingTask.title}</RowText>
          <View className="mt-0.5 flex-row">
            <RowTextWithEnd
              className="text-sm text-foreground-muted"
              end={environmentLabel === null ? "" : ` · ${environmentLabel}`}
            >
              {[text, projectTitle].filter(Boolean).join(" · ")}
            </RowTextWithEnd>
          </View>
        </View>
      </Pressable>
      <ControlPillMenu
        actions={menu}
        accessibilityLabel={`更多：${pendingTask.title}`}
        onPressAction={() => confirmDeletePendingTask(pendingTask)}
      >
        <View className="h-11 w-11 items-center justify-center">
          <SymbolView name="ellipsis" size={16} tintColorClassName="accent-icon-muted" />
        </View>
      </ControlPillMenu>
    </View>
  )
})
