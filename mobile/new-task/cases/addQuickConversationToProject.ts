import type { ThreadId } from "@quarnix/contracts/identifiers"
import { logFailure } from "@quarnix/shared/logFailure"
import { whyAway } from "../../connection/away"
import { titleBesideComputer } from "../../connection/caseNames"
import type { CaseListEntry } from "../../docket/caseListEntries"
import { isConnected } from "../../mailbox/commands/callComputer"
import { relayPairingOf } from "../../persistence/connections/relayPairings"
import { showAlert } from "../../platform/screen/alerts"
import { moveQuickDraftIntoCase } from "../../quick-chat/conversation/rescueDraft"
import { hasRunningQuickTurn } from "../../quick-chat/store/runningConversations"
import { hastenQuickSyncOutbox } from "../../quick-chat/store/sync/syncOutbox"
import { lacksQuickTurns } from "../../quick-chat/store/sync/syncPending"
import { forwardQuickTransfer } from "../../quick-chat/sync/closeConversation"
import { requestQuickSync } from "../../quick-chat/sync/quickSync"
import {
  addThreadToProject,
  NOT_THERE_YET,
  quickToProjectErrorMessage
} from "../../thread/addThreadToProject"

const TITLE = "无法加入案件"

/** A computer that is awake reads its mailbox within seconds. */
const TRIES = 6
const PAUSE_MS = 1000

/**
 * Sends the computer what it lacks of the conversation, and answers whether it has everything. A question that came after the
 * conversation went into the case would be missing there.
 */
const sendWhole = async (threadId: ThreadId, did: string, isWanted: () => boolean): Promise<boolean> => {
  for (let tries = 0; tries < TRIES && isWanted(); tries += 1) {
    // On a full disk, nothing can be noted. What was sent is sent all the same.
    await hastenQuickSyncOutbox(did, threadId).catch(() => undefined)
    const pause = new Promise((resolve) => setTimeout(resolve, PAUSE_MS))
    // On a bad network, the mailbox may take minutes to answer. The computer may have everything already.
    await Promise.race([requestQuickSync(true), pause])
    if (hasRunningQuickTurn(threadId) || !(await lacksQuickTurns(did, threadId))) return true
    await pause
  }
  return false
}

/**
 * Hands a quick conversation to a computer, which continues it in a case. Answers whether it was taken. Sending it takes
 * seconds: if it is no longer wanted in that case by then, it stays where it is.
 */
export const addQuickConversationToProject = async (
  chosen: Pick<CaseListEntry, "environmentId" | "parts" | "projectId" | "title">,
  threadId: ThreadId,
  isWanted: () => boolean
): Promise<boolean> => {
  const { environmentId, projectId } = chosen
  const owner = relayPairingOf(environmentId)
  const isWhole =
    hasRunningQuickTurn(threadId) || owner === null || (await sendWhole(threadId, owner.did, isWanted))
  if (!isWanted()) return false
  // Another question may have been asked during the synchronization. Its answer would belong to no conversation.
  if (hasRunningQuickTurn(threadId)) {
    showAlert(TITLE, "这条对话正在回答，等回答完再加入案件。")
    return false
  }
  if (!isWhole) {
    showAlert(TITLE, isConnected(environmentId) ? NOT_THERE_YET : whyAway())
    return false
  }
  const ref = { environmentId, threadId }
  if (!(await addThreadToProject(ref, projectId, TITLE, quickToProjectErrorMessage))) return false
  moveQuickDraftIntoCase(threadId, ref)
  if (owner === null) return true
  const transferredAt = new Date().toISOString()
  // The lawyer's other phones may call this computer something else.
  const projectTitle = titleBesideComputer(chosen)
  const transfer = { projectId, projectTitle, ownerMailboxId: owner.did, transferredAt }
  await forwardQuickTransfer(threadId, transfer).catch((error: unknown) => {
    logFailure("[quick-chat] 标记转交失败，等电脑的转交包同步回来", error)
  })
  return true
}
