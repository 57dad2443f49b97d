import { useAtomRefresh, useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation } from "@react-navigation/native"
import { useState } from "react"
import { View } from "react-native"
import { beginQuestion } from "../../composer/beginQuestion"
import { showAlert } from "../../platform/screen/alerts"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { RenameDialog } from "../../theme/overlays/RenameDialog"
import { AppText } from "../../theme/text/AppText"
import { ControlPill } from "../../theme/views/ControlPill"
import { EmptyScreen } from "../../theme/views/EmptyState"
import { READING_WIDTH } from "../../theme/views/Screen"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"
import { quickConversationsAtom } from "../cells/quickChatAtoms"
import { askToDelete, renameConversation } from "../conversation/changeConversation"
import type { QuickConversationSummary } from "../store/quickConversations"
import { quickConversationDisplayTitle } from "./conversationTexts"
import { QuickConversationRows } from "./QuickConversationRows"
import { useSyncsToComputer } from "./useSyncsToComputer"

/** What was asked on this phone and belongs to no case. */
export default function QuickChatsRouteScreen() {
  const navigation = useNavigation()
  const goBack = useGoBack("chats")
  const { bottom } = useSafeAreaInsets()
  const { error, isRead, value } = useAtomValue(quickConversationsAtom)
  const readAgain = useAtomRefresh(quickConversationsAtom)
  const syncs = useSyncsToComputer()
  const [renamed, setRenamed] = useState<QuickConversationSummary | null>(null)
  const foot = Math.max(bottom, 16)

  const ask = (conversation: QuickConversationSummary) =>
    showAlert(quickConversationDisplayTitle(conversation.title), "", [
      { text: "重命名", onPress: () => setRenamed(conversation) },
      { text: "删除", style: "destructive", onPress: () => askToDelete(conversation, syncs) },
      { text: "取消", style: "cancel" }
    ])
  const begin = () => beginQuestion(navigation, { kind: "quick" })
  const conversations = value ?? []
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader
        title="对话"
        onBack={goBack}
        actions={[{ accessibilityLabel: "新对话", icon: "square.and.pencil", onPress: begin }]}
      />
      {error !== null && conversations.length > 0 && (
        <AppText className="px-4 py-2 text-sm text-danger-foreground">{error}</AppText>
      )}
      <View className={`${READING_WIDTH} flex-1`}>
        {conversations.length > 0 && (
          <QuickConversationRows
            conversations={conversations}
            bottomInset={foot + 72}
            onLongPress={ask}
            onPress={({ id }) => navigation.navigate("QuickChat", { conversationId: id, fromList: true })}
          />
        )}
        {conversations.length === 0 &&
          isRead &&
          (error === null ? (
            <EmptyScreen title="还没有对话" detail="点右下角的「新对话」开始一段。" />
          ) : (
            <EmptyScreen title="无法打开对话" detail={error} actionLabel="重试" onAction={readAgain} />
          ))}
        <View pointerEvents="box-none" className="absolute right-4" style={{ bottom: foot }}>
          <ControlPill variant="primary" icon="plus" label="新对话" onPress={begin} />
        </View>
      </View>
      {renamed && (
        <RenameDialog
          visible
          title="重命名对话"
          initialTitle={quickConversationDisplayTitle(renamed.title)}
          onCancel={() => setRenamed(null)}
          onSave={(title) =>
            void renameConversation(renamed.id, title).then((isRenamed) => isRenamed && setRenamed(null))
          }
        />
      )}
    </View>
  )
}
