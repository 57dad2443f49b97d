import { PROVIDER_SEND_TURN_MAX_ATTACHMENTS } from "@quarnix/contracts/orchestration/sendTurnLimits"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import { showAlert } from "../../platform/screen/alerts"

/**
 * Returns true, and alerts the user, if a field holds more attachments than one message may have. A message that came back
 * into the field can cause that.
 */
export const refuseTooMany = (attachments: ReadonlyArray<DraftComposerAttachment>): boolean => {
  const isRefused = attachments.length > PROVIDER_SEND_TURN_MAX_ATTACHMENTS
  if (isRefused)
    showAlert("附件数量过多", `请移除部分附件，最多保留 ${PROVIDER_SEND_TURN_MAX_ATTACHMENTS} 个。`)
  return isRefused
}
