import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { ProjectId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Predicate from "effect/Predicate"
import { computerMethod } from "../connection/computerMethod"
import { THREAD_NOT_FOUND, threadActionErrorMessage } from "../connection/threadActionErrors"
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

/** Moves a conversation that belongs to no case into one of its computer. Resolves to whether it is there now. */
export const addThreadToProject = async (
  { environmentId, threadId }: ScopedThreadRef,
  projectId: ProjectId,
  title = "无法添加到案件",
  messageOf = threadActionErrorMessage
): Promise<boolean> => {
  try {
    await addToProject(environmentId, { threadId, projectId })
    return true
  } catch (error) {
    showAlert(title, messageOf(error))
    return false
  }
}
