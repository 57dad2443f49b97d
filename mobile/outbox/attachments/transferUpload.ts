import { sha256 } from "@noble/hashes/sha2.js"
import { bytesToHex } from "@noble/hashes/utils.js"
import { EnvironmentRpcUnavailableError, isLostConnection } from "@quarnix/client-runtime/rpc/environmentRpc"
import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import {
  VeskoraAttachmentError,
  type VeskoraAttachmentErrorReason,
  type VeskoraAttachmentRef
} from "@quarnix/contracts/product/attachmentChunks"
import { bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { doublingDelay } from "@quarnix/shared/doublingDelay"
import { attachmentEnvironment } from "../../connection/assets/attachmentEnvironment"
import { UserFacingError } from "../../theme/text/errorTexts"
import { type AttachmentBytes, openAttachmentBytes } from "./attachmentFiles"
import type { DraftComposerAttachment } from "./draftAttachment"

const CANCELLED = "上传已取消。"

export const refuseCancelled = (signal: AbortSignal): void => {
  if (signal.aborted) throw new Error(CANCELLED)
}

export type AttachmentTransfer = NonNullable<ExecutionEnvironmentCapabilities["veskoraAttachmentTransfer"]>

const MB = 1024 * 1024
/** How many bytes are hashed at a time. Small, because this runs in JavaScript, and the screen freezes during each step. */
const DIGEST_BYTES = 64 * 1024

/** How often a piece may be refused, or lose its connection on the way. */
const MOST_FAILURES = 3
/** A lost connection is back within seconds, and the computer still has the pieces before. */
const PATIENCE_MS = 30_000
const PAUSE_MS = 1000

/**
 * Errors after which the upload can begin again: the computer has no room at the moment, or has lost the earlier pieces, for
 * example because its program was restarted.
 */
const PASSING: ReadonlyArray<VeskoraAttachmentErrorReason> = [
  "busy",
  "checksum_mismatch",
  "expired",
  "out_of_order"
]
const MOST_BEGINNINGS = 4
const beginAgainMs = doublingDelay(1000, 16_000)

export const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

/** Reads a file piece by piece, so that only one piece is in memory at a time. */
async function* piecesOf({ read, size }: AttachmentBytes, pieceBytes: number, signal: AbortSignal) {
  for (let start = 0; start < size; start += pieceBytes) {
    refuseCancelled(signal)
    yield await read(start, Math.min(size, start + pieceBytes))
  }
}

const digestOf = async (bytes: AttachmentBytes, signal: AbortSignal): Promise<string> => {
  const digest = sha256.create()
  for await (const piece of piecesOf(bytes, DIGEST_BYTES, signal)) digest.update(piece)
  return bytesToHex(digest.digest())
}

interface TransferUpload {
  readonly environmentId: EnvironmentId
  readonly attachment: DraftComposerAttachment
  readonly capability: AttachmentTransfer
  readonly signal: AbortSignal
  readonly onProgress?: (fraction: number) => void
}

interface Transferred {
  readonly attachment: VeskoraAttachmentRef
  readonly status: "ready" | "processing"
}

const transfer = async ({
  attachment,
  capability,
  environmentId,
  onProgress,
  signal
}: TransferUpload): Promise<Transferred> => {
  const { mimeType, name } = attachment
  refuseCancelled(signal)
  const bytes = await openAttachmentBytes(attachment)
  if (bytes === null) throw new UserFacingError(`附件 ${name} 已不可用，请重新添加。`)
  const { size: sizeBytes } = bytes
  if (sizeBytes < 1) throw new UserFacingError(`附件 ${name} 为空。`)
  if (sizeBytes > capability.maxUploadBytes) {
    throw new UserFacingError(`附件超过 ${Math.round(capability.maxUploadBytes / MB)} MiB 上限。`)
  }
  const digest = await digestOf(bytes, signal)
  const { chunkBytes, uploadId } = await attachmentEnvironment.beginUpload(environmentId, {
    name,
    mimeType,
    sizeBytes,
    sha256: digest
  })

  const appendChunk = async (index: number, data: string) => {
    let giveUpAt = Date.now() + PATIENCE_MS
    for (let failures = 0; ;) {
      refuseCancelled(signal)
      try {
        return await attachmentEnvironment.appendChunk(environmentId, { uploadId, index, data })
      } catch (error) {
        // The connection was still there, so the waiting time starts again. On a slow network, a piece may take minutes.
        if (!(error instanceof EnvironmentRpcUnavailableError)) {
          failures += 1
          giveUpAt = Date.now() + PATIENCE_MS
        }
        if (failures === MOST_FAILURES || Date.now() >= giveUpAt) throw error
        if (isLostConnection(error)) await pause(PAUSE_MS)
      }
    }
  }
  try {
    let index = 0
    let sentBytes = 0
    for await (const piece of piecesOf(bytes, Math.min(capability.chunkBytes, chunkBytes), signal)) {
      await appendChunk(index, bytesToBase64Url(piece))
      index += 1
      sentBytes += piece.length
      onProgress?.(sentBytes / sizeBytes)
    }
    refuseCancelled(signal)
    return await attachmentEnvironment.commitUpload(environmentId, { uploadId })
  } catch (error) {
    await attachmentEnvironment.discard(environmentId, { uploadId }).catch(() => undefined)
    throw error
  }
}

/**
 * Sends a file in pieces. Begins again if the computer did not keep them. After a failure, the incomplete upload is deleted
 * there.
 */
export const uploadAttachmentViaTransfer = async (wanted: TransferUpload): Promise<Transferred> => {
  for (let beginnings = 1; ; beginnings++) {
    try {
      return await transfer(wanted)
    } catch (error) {
      const isPassing = error instanceof VeskoraAttachmentError && PASSING.includes(error.reason)
      if (!isPassing || beginnings === MOST_BEGINNINGS) throw error
      await pause(beginAgainMs(beginnings))
    }
  }
}
