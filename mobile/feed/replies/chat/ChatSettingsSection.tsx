import { DEFAULT_RUNTIME_MODE, type RuntimeMode } from "@quarnix/contracts/orchestration/turnInputs"
import { useState } from "react"
import { View } from "react-native"
import { showTopToast } from "../../../theme/overlays/topToast"
import { AppText } from "../../../theme/text/AppText"
import { Button } from "../../../theme/views/Button"
import { AskBeforeActing } from "./AskBeforeActing"
import { ChatSettingsSheet } from "./ChatSettingsSheet"
import { ChatTitlePill } from "./ChatTitlePill"
import { chatSettingsDeleteNote } from "./deleteNote"
import { AT_FOOT, buildThreadMenuActions } from "./threadMenu"

const ACTIONS = buildThreadMenuActions({
  capability: { version: 1, rename: true, addToProject: true, retry: true, delete: true },
  isWorkbench: true,
  running: true,
  pinned: false,
  archiveSupported: true
}).map((action) => ({ ...action, onPress: () => showTopToast(action.title) }))

/** A sample of a conversation's settings, with every action that a computer might offer. */
export function ChatSettingsSection() {
  const [isOpen, setIsOpen] = useState(false)
  const [mode, setMode] = useState<RuntimeMode>(DEFAULT_RUNTIME_MODE)
  return (
    <View className="gap-4">
      <View className="overflow-hidden rounded-3xl bg-card p-4 pt-20">
        <AppText className="text-base">
          借款合同没有约定逾期利率的，逾期之后仍按约定的利率计算，直到实际清偿之日。
        </AppText>
        <View className="absolute inset-x-0 top-4 items-center">
          <ChatTitlePill title="周砚秋诉贺临川民间借贷纠纷的利息" onPress={() => setIsOpen(true)} />
        </View>
      </View>
      <Button label="会话设置" onPress={() => setIsOpen(true)} />
      <ChatSettingsSheet
        visible={isOpen}
        onClose={() => setIsOpen(false)}
        rows={ACTIONS.filter(({ id }) => !AT_FOOT.has(id))}
        buttons={ACTIONS.filter(({ id }) => AT_FOOT.has(id))}
        note={chatSettingsDeleteNote({ kind: "thread" })}
      >
        <AskBeforeActing value={mode} onChange={setMode} />
      </ChatSettingsSheet>
    </View>
  )
}
