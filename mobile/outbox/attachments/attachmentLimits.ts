import { PROVIDER_SEND_TURN_MAX_FILE_BYTES } from "@quarnix/contracts/orchestration/sendTurnLimits"

const KB = 1024
const MB = 1024 * KB

/** A computer that would take larger files is still sent none. */
export const clampFileAttachmentUploadBytes = (limit: number): number =>
  Math.min(limit, PROVIDER_SEND_TURN_MAX_FILE_BYTES)

const limitText = (bytes: number): string => {
  if (bytes >= MB && bytes % MB === 0) return `${bytes / MB} MB`
  if (bytes >= KB && bytes % KB === 0) return `${bytes / KB} KB`
  return `${bytes} 字节`
}

export const attachmentTooLargeMessage = (name: string, limit: number): string =>
  `文件太大，最多 ${limitText(limit)}：${name}`
