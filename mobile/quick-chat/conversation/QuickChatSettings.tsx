import { useNavigation } from "@react-navigation/native"
import { useState } from "react"
import { modelDisplayLabel } from "../../composer/models/modelCatalog"
import { ChatSettingsSheet } from "../../feed/replies/chat/ChatSettingsSheet"
import { RenameDialog } from "../../theme/overlays/RenameDialog"
import { useQuickChatModels } from "../cells/quickChatModels"
import { quickConversationDisplayTitle, quickDeleteConfirmMessage } from "../conversations/conversationTexts"
import { useSyncsToComputer } from "../conversations/useSyncsToComputer"
import { QuickModelPickerSheet } from "../models/QuickModelPickerSheet"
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
  const [open, setOpen] = useState<"rename" | "model" | null>(null)
  const close = () => setOpen(null)
  const { id, title } = conversation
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
          }
        ]}
        buttons={[
          { id: "rename", title: "重命名", image: "pencil.line", onPress: () => setOpen("rename") },
          {
            id: "delete",
            title: "删除",
            image: "trash",
            isDestructive: true,
            onPress: () => askToDelete(conversation, syncs, () => navigation.navigate("QuickChats"))
          }
        ]}
        note={quickDeleteConfirmMessage(syncs)}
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
