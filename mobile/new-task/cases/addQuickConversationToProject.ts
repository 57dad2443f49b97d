import type { ThreadId } from "@quarnix/contracts/identifiers"
import { logFailure } from "@quarnix/shared/logFailure"
import { titleBesideComputer } from "../../connection/caseNames"
import type { CaseListEntry } from "../../docket/caseListEntries"
import { relayPairingOf } from "../../persistence/connections/relayPairings"
import { showAlert } from "../../platform/screen/alerts"
import { hasRunningQuickTurn } from "../../quick-chat/store/runningConversations"
import { forwardQuickTransfer } from "../../quick-chat/sync/closeConversation"
import { requestQuickSync } from "../../quick-chat/sync/quickSync"
import { addThreadToProject, quickToProjectErrorMessage } from "../../thread/addThreadToProject"

const TITLE = "无法加入案件"

/** Hands a quick conversation to a computer, which continues it in a case. Answers whether it was taken. */
export const addQuickConversationToProject = async (
  chosen: Pick<CaseListEntry, "environmentId" | "parts" | "projectId" | "title">,
  threadId: ThreadId
): Promise<boolean> => {
  const { environmentId, projectId } = chosen
  // The computer must have received the whole conversation first.
  if (!hasRunningQuickTurn(threadId)) await requestQuickSync(true)
  // Another question may have been asked during the synchronization. Its answer would belong to no conversation.
  if (hasRunningQuickTurn(threadId)) {
    showAlert(TITLE, "这条对话正在回答，等回答完再加入案件。")
    return false
  }
  const ref = { environmentId, threadId }
  if (!(await addThreadToProject(ref, projectId, TITLE, quickToProjectErrorMessage))) return false
  const owner = relayPairingOf(environmentId)
  if (owner === null) return true
  const transferredAt = new Date().toISOString()
  // Her other phones may call this computer something else.
  const projectTitle = titleBesideComputer(chosen)
  const transfer = { projectId, projectTitle, ownerMailboxId: owner.did, transferredAt }
  await forwardQuickTransfer(threadId, transfer).catch((error: unknown) => {
    logFailure("[quick-chat] 标记转交失败，等电脑的转交包同步回来", error)
  })
  return true
}
