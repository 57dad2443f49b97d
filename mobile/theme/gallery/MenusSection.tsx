import { useState } from "react"
import { View } from "react-native"
import { showConfirmDialog } from "../overlays/confirmDialog"
import { blockMenuTouches } from "../overlays/menuTouchBlock"
import { RenameDialog } from "../overlays/RenameDialog"
import { showTopToast } from "../overlays/topToast"
import { AppText } from "../text/AppText"
import { ControlPill } from "../views/ControlPill"
import { ControlPillMenu } from "../views/menu/ControlPillMenu"
import type { MenuActionItem, MenuPressEvent } from "../views/menu/menuActions"
import { NativeHeaderMenuButton } from "../views/menu/NativeHeaderMenuButton"

const ACTIONS: ReadonlyArray<MenuActionItem> = [
  {
    title: "排序",
    subtitle: "最近更新在前",
    subactions: [
      { id: "最近更新", title: "最近更新", state: "on" },
      { id: "开庭日期", title: "开庭日期", state: "off" }
    ]
  },
  { id: "重命名", title: "重命名", image: "pencil" },
  { id: "导出", title: "导出为 Word 文档", image: "square.and.arrow.up", attributes: { disabled: true } },
  { id: "删除", title: "删除会话", image: "trash", attributes: { destructive: true } }
]

const report = ({ nativeEvent }: MenuPressEvent) => showTopToast(`已选择：${nativeEvent.event}`)

const askTwice = () =>
  showConfirmDialog({
    title: "删除会话？",
    message: "会话里的全部消息会从这台电脑上删除，无法恢复。",
    confirmText: "删除",
    destructive: true,
    onConfirm: () =>
      showConfirmDialog({
        title: "同时删除附件？",
        confirmText: "删除附件",
        cancelText: "保留",
        onConfirm: () => showTopToast("会话和附件已删除"),
        onCancel: () => showTopToast("会话已删除")
      })
  })

export function MenusSection() {
  const [name, setName] = useState("张某某劳动争议")
  const [renaming, setRenaming] = useState(false)
  const [presses, setPresses] = useState(0)
  return (
    <View className="gap-6">
      <View className="flex-row flex-wrap items-center gap-3">
        <ControlPill
          icon="arrow.down.circle"
          accessibilityLabel="滚动到底部"
          activateOnPressIn
          onPress={() => setPresses((count) => count + 1)}
        />
        <ControlPill variant="danger" icon="stop.fill" accessibilityLabel="停止" />
        <ControlPill variant="primary" icon="arrow.up" accessibilityLabel="发送" />
        <ControlPill variant="primary" icon="arrow.up" accessibilityLabel="发送（停用）" disabled />
        <ControlPill variant="primary" icon="sparkles" label="开始分析" />
        <ControlPill variant="primary" icon="sparkles" label="开始分析" disabled />
        <ControlPill variant="neutral" icon="folder" label="选择案件" />
        <AppText className="text-sm text-foreground-muted">{`按下 ${presses} 次`}</AppText>
      </View>
      <View className="flex-row items-center justify-between">
        <ControlPillMenu actions={ACTIONS} title="会话" onPressAction={report}>
          <ControlPill icon="ellipsis" accessibilityLabel="更多操作" />
        </ControlPillMenu>
        <NativeHeaderMenuButton
          icon="line.3.horizontal.decrease.circle"
          title="会话列表筛选"
          accessibilityLabel="筛选和排序会话"
          slotWidth={38}
          actions={ACTIONS}
          onPressAction={report}
        />
        <ControlPillMenu
          actions={ACTIONS}
          onPressAction={report}
          shouldOpenOnLongPress
          longPressHapticStyle="light"
        >
          <ControlPill
            variant="neutral"
            icon="hand.raised"
            label="长按打开"
            onPress={() => showTopToast("已按下")}
          />
        </ControlPillMenu>
      </View>
      <View className="flex-row flex-wrap items-center gap-3">
        <ControlPill variant="neutral" label="确认对话框" onPress={askTwice} />
        <ControlPill variant="neutral" label="重命名" onPress={() => setRenaming(true)} />
        <ControlPill variant="neutral" label="提示" onPress={() => showTopToast("已保存到「文件」", 3000)} />
        <ControlPill variant="neutral" label="挡住下一次按下" onPress={blockMenuTouches} />
        <AppText className="text-sm text-foreground-muted">{name}</AppText>
      </View>
      <RenameDialog
        visible={renaming}
        title="重命名会话"
        initialTitle={name}
        onCancel={() => setRenaming(false)}
        onSave={(next) => {
          setRenaming(false)
          setName(next.trim())
        }}
      />
    </View>
  )
}
