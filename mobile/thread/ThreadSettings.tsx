import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { threadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useNavigation } from "@react-navigation/native"
import { useState } from "react"
import { VESKORA_DESKTOP_SUPPORTS } from "../connection/computers/desktopSupports"
import { useEnvironmentServerConfig } from "../connection/environmentServers"
import { WORKBENCH_PROJECT_ID } from "../connection/workbenchProject"
import { AskBeforeActing } from "../feed/replies/chat/AskBeforeActing"
import { ChatSettingsSheet } from "../feed/replies/chat/ChatSettingsSheet"
import { chatSettingsDeleteNote } from "../feed/replies/chat/deleteNote"
import { AT_FOOT, buildThreadMenuActions, type ThreadMenuAction } from "../feed/replies/chat/threadMenu"
import { modelTexts } from "../models/modelPickerCatalog"
import { buildModelOptions, modelOptionOf } from "../models/modelSelection"
import { updateComposerDraftSettings } from "../outbox/drafts/draftOperations"
import { showAlert } from "../platform/screen/alerts"
import { useGoBackWhenDone } from "../theme/navigation/useGoBack"
import { useScreenWork } from "../theme/navigation/useScreenWork"
import { RenameDialog } from "../theme/overlays/RenameDialog"
import { userFacingErrorText } from "../theme/text/errorTexts"
import { archiveThread } from "../thread-list/actions/threadListActions"
import {
  nextModelSelectionAtom,
  nextRuntimeModeAtom,
  openModelSheetAtom,
  threadDraftKey
} from "./composer/threadDraftAtoms"
import { selectedThreadAtom, threadCreationAtom } from "./creation/threadCreationAtom"
import { deleteThread, renameThread, shareThread } from "./threadActions"
import { isAtWorkAtom } from "./threadAtoms"
import { useAddToCase } from "./useAddToCase"

const DELETED = chatSettingsDeleteNote({ kind: "thread" })

/** The choice holds from the next message on. */
function AskBeforeActingInThread({ thread }: { readonly thread: ScopedThreadRef }) {
  return (
    <AskBeforeActing
      value={useAtomValue(nextRuntimeModeAtom(thread))}
      onChange={(runtimeMode) => updateComposerDraftSettings(threadDraftKey(thread), { runtimeMode })}
    />
  )
}

interface ThreadSettingsProps {
  readonly thread: ScopedThreadRef
  readonly visible: boolean
  readonly onClose: () => void
}

/** What can be done with this conversation as a whole. */
export function ThreadSettings({ onClose, thread, visible }: ThreadSettingsProps) {
  const shell = useAtomValue(selectedThreadAtom(thread))
  const running = useAtomValue(isAtWorkAtom(thread))
  const navigation = useNavigation()
  const addToCase = useAddToCase(thread)
  const goBack = useGoBackWhenDone()
  const [isRenaming, setIsRenaming] = useState(false)
  const { run: runShare } = useScreenWork(threadKey(thread))

  const model = useAtomValue(nextModelSelectionAtom(thread))
  const config = useEnvironmentServerConfig(thread.environmentId)
  const option = modelOptionOf(buildModelOptions(config, model), model)
  const modelLabel = option ? modelTexts(option).label : "默认"
  // A task that could not begin gets another model where it is edited.
  const hasFailed = useAtomValue(threadCreationAtom(thread))?.outcome?.kind === "failed"
  const chooseModel = () => appAtomRegistry.set(openModelSheetAtom, threadDraftKey(thread))

  const archive = async () => {
    if (shell === null) return
    await archiveThread(shell)
    if (appAtomRegistry.get(selectedThreadAtom(thread))?.archivedAt) goBack()
  }
  const remove = () =>
    showAlert("删除会话", `${DELETED}。`, [
      { text: "取消", style: "cancel" },
      {
        text: "删除",
        style: "destructive",
        onPress: () => void deleteThread(thread)
      }
    ])
  const run: Readonly<Record<ThreadMenuAction["id"], () => void>> = {
    share: () =>
      void runShare(
        (signal) => shareThread(thread, signal),
        (error) => showAlert("无法分享", userFacingErrorText(error, "分享失败，请稍后重试"))
      ),
    rename: () => setIsRenaming(true),
    "add-to-project": addToCase,
    files: () => navigation.navigate("ThreadFiles", thread),
    archive: () => void archive(),
    delete: remove
  }
  const actions = buildThreadMenuActions({
    // A conversation that never began is not on the computer, which could neither rename nor delete it.
    capability: hasFailed ? undefined : config?.environment.capabilities.veskoraThreadActions,
    isWorkbench: shell?.projectId === WORKBENCH_PROJECT_ID,
    running,
    pinned: shell?.pinned === true
  }).map((action) => ({ ...action, onPress: run[action.id] }))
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
            value: modelLabel,
            disabled: hasFailed,
            onPress: chooseModel
          },
          ...actions.filter(({ id }) => !AT_FOOT.has(id))
        ]}
        buttons={actions.filter(({ id }) => AT_FOOT.has(id))}
        note={actions.some(({ id }) => id === "delete") ? DELETED : undefined}
      >
        {VESKORA_DESKTOP_SUPPORTS.runtimeModeSwitch && <AskBeforeActingInThread thread={thread} />}
      </ChatSettingsSheet>
      <RenameDialog
        visible={isRenaming}
        title="重命名会话"
        initialTitle={shell?.title ?? ""}
        onCancel={() => setIsRenaming(false)}
        onSave={(name) => {
          setIsRenaming(false)
          void renameThread(thread, name)
        }}
      />
    </>
  )
}
