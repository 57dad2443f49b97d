import { PROVIDER_SEND_TURN_MAX_FILE_BYTES } from "@quarnix/contracts/orchestration/sendTurnLimits"

const KB = 1024
const MB = 1024 * KB

/** The limit of the computer, or our own where that is lower. */
export const clampFileAttachmentUploadBytes = (limit: number): number =>
  Math.min(limit, PROVIDER_SEND_TURN_MAX_FILE_BYTES)

/** Some computers write ".PDF", others "pdf". The result has the form that `fileExtension` gives: "pdf". */
export const acceptedExtensionsOf = ({
  acceptedExtensions
}: {
  readonly acceptedExtensions: ReadonlyArray<string>
}): ReadonlyArray<string> => acceptedExtensions.map((each) => each.replace(/^\./, "").toLowerCase())

const limitText = (bytes: number): string => {
  if (bytes >= MB && bytes % MB === 0) return `${bytes / MB} MB`
  if (bytes >= KB && bytes % KB === 0) return `${bytes / KB} KB`
  return `${bytes} 字节`
}

export const attachmentTooLargeMessage = (name: string, limit: number): string =>
  `文件太大，最多 ${limitText(limit)}：${name}`
