import { useAtomValue } from "@effect/atom-react/Hooks"
import { StackActions, useNavigation } from "@react-navigation/native"
import { useState } from "react"
import { ChatSettingsSheet } from "../../feed/replies/chat/ChatSettingsSheet"
import { chatSettingsDeleteNote } from "../../feed/replies/chat/deleteNote"
import { modelDisplayLabel } from "../../models/modelCatalog"
import { showAlert } from "../../platform/screen/alerts"
import { RenameDialog } from "../../theme/overlays/RenameDialog"
import { quickTurnsAtom } from "../cells/quickChatAtoms"
import { useQuickChatModels } from "../cells/quickChatModels"
import { quickConversationDisplayTitle } from "../conversations/conversationTexts"
import { quickAddToProjectMenuState } from "../conversations/syncingComputers"
import { useSyncingEnvironmentIds, useSyncsToComputer } from "../conversations/useSyncsToComputer"
import { QuickModelPickerSheet } from "../models/QuickModelPickerSheet"
import { requestQuickSyncIfStarted } from "../turns/syncRequester"
import { askToDelete, renameConversation } from "./changeConversation"

/** What can be done with a quick conversation as a whole. */
export function QuickChatSettings({
  conversation,
  onClose,
  visible
}: {
  readonly conversation: { readonly id: string; readonly title: string }
  readonly visible: boolean
  readonly onClose: () => void
}) {
  const navigation = useNavigation()
  const { selectedModel } = useQuickChatModels()
  const syncs = useSyncsToComputer()
  const completedTurnCount = useAtomValue(
    quickTurnsAtom(conversation.id),
    (turns) => turns.filter(({ status }) => status === "completed").length
  )
  const onlineConvSyncV2Count = useSyncingEnvironmentIds().size
  const toCase = quickAddToProjectMenuState({ completedTurnCount, onlineConvSyncV2Count })
  const [open, setOpen] = useState<"rename" | "model" | null>(null)
  const close = () => setOpen(null)
  const { id, title } = conversation
  const addToProject = () => {
    if (toCase.disabled) {
      return showAlert("暂时不能加入案件", "这条对话还没有完成的回答，先问一轮再加入案件。")
    }
    // Sends the latest turns to the computer while the lawyer is choosing the case.
    requestQuickSyncIfStarted()
    const params = { selectionMode: "quick-to-project", threadId: id }
    navigation.navigate("NewTaskSheet", { screen: "NewTask", params })
  }
  // No way back leads to the deleted conversation.
  const openList = () => navigation.dispatch(StackActions.popTo("QuickChats"))
  return (
    <>
      <ChatSettingsSheet
        visible={visible}
        onClose={onClose}
        rows={[
          {
            id: "model",
            title: "模型",
            image: "cpu.chip",
            value: selectedModel
              ? modelDisplayLabel({ slug: selectedModel.id, name: selectedModel.label })
              : "默认",
            onPress: () => setOpen("model")
          },
          ...(toCase.visible
            ? [
                {
                  id: "add-to-project",
                  title: "加入案件",
                  image: "folder.badge.plus",
                  subtitle: toCase.disabled ? "还没有完成的回答" : undefined,
                  onPress: addToProject
                } as const
              ]
            : [])
        ]}
        buttons={[
          { id: "rename", title: "重命名", image: "pencil.line", onPress: () => setOpen("rename") },
          {
            id: "delete",
            title: "删除",
            image: "trash",
            isDestructive: true,
            onPress: () => askToDelete({ id }, syncs, openList)
          }
        ]}
        note={chatSettingsDeleteNote({ kind: "quick", syncsToComputer: syncs })}
      />
      <QuickModelPickerSheet visible={open === "model"} onClose={close} />
      <RenameDialog
        visible={open === "rename"}
        title="重命名对话"
        initialTitle={quickConversationDisplayTitle(title)}
        onCancel={close}
        onSave={(next) => void renameConversation(id, next).then((isRenamed) => isRenamed && close())}
      />
    </>
  )
}
