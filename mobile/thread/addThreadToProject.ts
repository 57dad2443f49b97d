import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { ProjectId } from "@quarnix/contracts/identifiers"
import type { VeskoraThreadActionErrorReason } from "@quarnix/contracts/product/threadActions"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Predicate from "effect/Predicate"
import { computerMethod } from "../connection/computerMethod"
import { showAlert } from "../platform/screen/alerts"
import { userFacingErrorText } from "../theme/text/errorTexts"

const addToProject = computerMethod(WS_METHODS.veskoraThreadAddToProject)

/** For a computer that says which it is, and no more. */
const REASONS: Readonly<Record<VeskoraThreadActionErrorReason, string>> = {
  not_found: "会话不存在",
  running: "会话运行中",
  already_in_project: "会话已在案件里",
  failed: "操作失败"
}

const threadActionErrorMessage = (error: unknown): string => {
  const reason = Predicate.hasProperty(error, "reason") ? error.reason : undefined
  const known = typeof reason === "string" && Object.hasOwn(REASONS, reason)
  return userFacingErrorText(
    error,
    known ? REASONS[reason as VeskoraThreadActionErrorReason] : REASONS.failed
  )
}

/** A computer knows a quick conversation only once it has read its mailbox. */
export const quickToProjectErrorMessage = (error: unknown): string => {
  const said = Predicate.hasProperty(error, "message") ? String(error.message).trim() : ""
  const isNotThere = Predicate.hasProperty(error, "reason") && error.reason === "not_found"
  return isNotThere && (said === "" || said.includes(REASONS.not_found))
    ? "这条对话还没传到这台电脑，稍等几秒再试。"
    : threadActionErrorMessage(error)
}

/** Moves a conversation that belongs to no case into one of its computer. Whether it is there. */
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
