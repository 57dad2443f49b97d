import { PROVIDER_SEND_TURN_MAX_ATTACHMENTS } from "@quarnix/contracts/orchestration/sendTurnLimits"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import { showAlert } from "../../platform/screen/alerts"

/** What has come back into a field may be more than can be sent. Answers whether it is, and says so. */
export const refuseTooMany = (attachments: ReadonlyArray<DraftComposerAttachment>): boolean => {
  const isRefused = attachments.length > PROVIDER_SEND_TURN_MAX_ATTACHMENTS
  if (isRefused)
    showAlert("附件数量过多", `请移除部分附件，最多保留 ${PROVIDER_SEND_TURN_MAX_ATTACHMENTS} 个。`)
  return isRefused
}
