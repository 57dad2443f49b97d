import { isUnanswered } from "@quarnix/client-runtime/rpc/environmentRpc"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { ProjectId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Predicate from "effect/Predicate"
import { UNCONFIRMED } from "../connection/away"
import { computerMethod } from "../connection/computerMethod"
import { environmentThreadShells } from "../connection/environmentThreadShells"
import { THREAD_NOT_FOUND, threadActionErrorMessage } from "../connection/threadActionErrors"
import { WORKBENCH_PROJECT_ID } from "../connection/workbenchProject"
import { showAlert } from "../platform/screen/alerts"

const addToProject = computerMethod(WS_METHODS.veskoraThreadAddToProject)

export const NOT_THERE_YET = "这条对话还没传到这台电脑，稍等几秒再试。"

/** A computer knows a quick conversation only once it has read its mailbox. */
export const quickToProjectErrorMessage = (error: unknown): string => {
  const said = Predicate.hasProperty(error, "message") ? String(error.message).trim() : ""
  const isNotThere = Predicate.hasProperty(error, "reason") && error.reason === "not_found"
  return isNotThere && (said === "" || said.includes(THREAD_NOT_FOUND))
    ? NOT_THERE_YET
    : threadActionErrorMessage(error)
}

/** A lost connection is back within seconds, and the computer's list with it. */
const LIST_IS_BACK_MS = 8000

/** Whether the computer's list shows the conversation in that case, now or within seconds. */
const isSoonIn = async (thread: ScopedThreadRef, projectId: ProjectId): Promise<boolean> => {
  const isThere = Promise.withResolvers<boolean>()
  const end = appAtomRegistry.subscribe(
    environmentThreadShells.threadShellAtom(thread),
    (shell) => {
      // A conversation that is in a case goes into no other.
      const now = shell?.projectId ?? WORKBENCH_PROJECT_ID
      if (now !== WORKBENCH_PROJECT_ID) isThere.resolve(now === projectId)
    },
    { immediate: true }
  )
  const timer = setTimeout(() => isThere.resolve(false), LIST_IS_BACK_MS)
  return isThere.promise.finally(() => {
    clearTimeout(timer)
    end()
  })
}

/** Moves a conversation that belongs to no case into one of its computer. Resolves to whether it is there now. */
export const addThreadToProject = async (
  thread: ScopedThreadRef,
  projectId: ProjectId,
  title = "无法添加到案件",
  messageOf = threadActionErrorMessage
): Promise<boolean> => {
  const { environmentId, threadId } = thread
  try {
    await addToProject(environmentId, { threadId, projectId })
    return true
  } catch (error) {
    // The computer may have moved the conversation, and only its answer was lost. Asked again, it says that it is in a case.
    const isLost = isUnanswered(error)
    const isInCase = Predicate.hasProperty(error, "reason") && error.reason === "already_in_project"
    if ((isLost || isInCase) && (await isSoonIn(thread, projectId))) return true
    if (isLost) showAlert(UNCONFIRMED.title, UNCONFIRMED.detail)
    else showAlert(title, messageOf(error))
    return false
  }
}
