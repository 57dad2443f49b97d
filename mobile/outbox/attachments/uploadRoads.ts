import { ConnectionTransientError } from "@quarnix/client-runtime/connection/errors"
import { isRelayOnlyBackendOrigin } from "@quarnix/client-runtime/relay/relayPairing"
import { squashAtomCommandFailure } from "@quarnix/client-runtime/state/commandResult"
import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { isProviderSendTurnSupportedImageMimeType } from "@quarnix/contracts/orchestration/sendTurnLimits"
import type { AttachmentCreateUploadUrlInput } from "@quarnix/contracts/workspace/assets"
import * as Predicate from "effect/Predicate"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { forgetSentAttachment } from "../../connection/assets/assetUrlAttachments"
import { findAsset } from "../../connection/assets/assetUrls"
import { resolveAssetUrl } from "../../connection/assets/assetUrlState"
import { attachmentEnvironment } from "../../connection/assets/attachmentEnvironment"
import { ELSEWHERE, findFileOrigin } from "../../connection/assets/fileOrigin"
import { runOrThrow } from "../../connection/runOrThrow"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import { upload } from "../../platform/storage/files/upload"
import { UserFacingError } from "../../theme/text/errorTexts"
import { freshAttachmentPath, openAttachmentBytes, ownedAttachmentPath } from "./attachmentFiles"
import type { DraftComposerAttachment } from "./draftAttachment"
import { type AttachmentTransfer, refuseCancelled, uploadAttachmentViaTransfer } from "./transferUpload"

type FoundUpload =
  | { readonly status: "ready" | "processing" | "missing" }
  | { readonly status: "failed"; readonly message: string }

/** One way to bring files to a computer. */
interface UploadRoad {
  /** What became of an earlier upload. */
  readonly find: (attachmentId: string) => Promise<FoundUpload>
  readonly send: (
    attachment: DraftComposerAttachment,
    signal: AbortSignal,
    onProgress: (fraction: number) => void
  ) => Promise<{ readonly id: string; readonly status: "ready" | "processing" }>
  readonly forget: (attachmentId: string) => Promise<unknown>
}

export const isAssetAttachmentNotFoundFailure = (error: unknown): boolean =>
  Predicate.isTagged(error, "AssetAttachmentNotFoundError") ||
  (Predicate.isTagged(error, "VeskoraAttachmentError") &&
    Predicate.hasProperty(error, "reason") &&
    error.reason === "not_found")

const missingIfUnknown = (error: unknown): FoundUpload => {
  if (isAssetAttachmentNotFoundFailure(error)) return { status: "missing" }
  throw error
}

const inPieces = (environmentId: EnvironmentId, capability: AttachmentTransfer): UploadRoad => {
  const statusOf = async (attachmentId: string): Promise<FoundUpload> => {
    const { items } = await attachmentEnvironment.status(environmentId, { attachmentIds: [attachmentId] })
    const item = items.find(({ id }) => id === attachmentId)
    if (item === undefined) throw new UserFacingError("电脑端没有返回附件解析状态。")
    const { message = "附件解析失败，请重试。", status } = item
    return status === "failed" ? { status, message } : { status }
  }
  return {
    find: (attachmentId) => statusOf(attachmentId).catch(missingIfUnknown),
    send: async (attachment, signal, onProgress) => {
      const sent = await uploadAttachmentViaTransfer({
        environmentId,
        attachment,
        capability,
        signal,
        onProgress
      })
      return { id: sent.attachment.id, status: sent.status }
    },
    forget: async (attachmentId) => {
      await forgetSentAttachment(environmentId, attachmentId).catch(() => undefined)
      return attachmentEnvironment.discard(environmentId, { attachmentId })
    }
  }
}

const baseUrlOf = async (environmentId: EnvironmentId): Promise<string> => {
  const origin = await runOrThrow(findFileOrigin, { environmentId, input: undefined })
  if (origin === null) {
    throw new ConnectionTransientError({ reason: "transport", detail: "电脑未连接。" })
  }
  if (origin === ELSEWHERE) {
    throw new ConnectionTransientError({
      reason: "network",
      detail: "手机不在这台电脑的网络里，回到那里后才能上传。"
    })
  }
  if (isRelayOnlyBackendOrigin(origin)) {
    throw new UserFacingError("这台电脑只通过中转连接，暂时无法接收附件。请更新电脑上的梧岚。")
  }
  return origin
}

/** A picture of an older draft lies in the record itself, and is written to a file for the upload only. */
const withFile = async <A>(
  attachment: DraftComposerAttachment,
  use: (path: FilePath) => Promise<A>
): Promise<A> => {
  const own = ownedAttachmentPath(attachment.fileUri)
  if (own !== null && (await files.info(own)) !== null) return use(own)
  const bytes = await openAttachmentBytes(attachment)
  if (bytes === null) throw new UserFacingError(`附件 ${attachment.name} 已不可用，请重新添加。`)
  const path = freshAttachmentPath(attachment.name)
  await files.write(path, await bytes.read(0, bytes.size))
  try {
    return await use(path)
  } finally {
    await files.remove(path)
  }
}

const announced = ({
  mimeType,
  name,
  sizeBytes,
  type
}: DraftComposerAttachment): AttachmentCreateUploadUrlInput => {
  if (type === "file") return { type, name, mimeType, sizeBytes }
  const kind = mimeType.toLowerCase()
  if (!isProviderSendTurnSupportedImageMimeType(kind)) throw new UserFacingError(`不支持图片类型：${name}。`)
  return { name, mimeType: kind, sizeBytes } as AttachmentCreateUploadUrlInput
}

const byAddress = (environmentId: EnvironmentId): UploadRoad => {
  const forget = (attachmentId: string) => attachmentEnvironment.remove(environmentId, { attachmentId })
  return {
    forget,
    find: async (attachmentId) => {
      const found = await findAsset(environmentId, { _tag: "attachment", attachmentId })
      return AsyncResult.isFailure(found)
        ? missingIfUnknown(squashAtomCommandFailure(found))
        : { status: "ready" }
    },
    send: async (attachment, signal, onProgress) => {
      const { mimeType, name } = attachment
      const baseUrl = await baseUrlOf(environmentId)
      const { attachmentId, relativeUrl } = await attachmentEnvironment.createUploadUrl(
        environmentId,
        announced(attachment)
      )
      try {
        refuseCancelled(signal)
        const url = resolveAssetUrl(baseUrl, relativeUrl)
        if (url === null) throw new UserFacingError(`上传 ${name} 失败。`)
        const { status } = await withFile(attachment, (path) =>
          upload(url, path, { mimeType, signal, onProgress }).catch(() => {
            refuseCancelled(signal)
            throw new ConnectionTransientError({ reason: "network", detail: "网络中断，附件没有传完。" })
          })
        )
        if (status < 200 || status >= 300) throw new UserFacingError(`上传 ${name} 失败（${status}）。`)
        return { id: attachmentId, status: "ready" }
      } catch (error) {
        await forget(attachmentId).catch(() => undefined)
        throw error
      }
    }
  }
}

export const uploadRoadTo = (
  environmentId: EnvironmentId,
  { veskoraAttachmentTransfer }: Pick<ExecutionEnvironmentCapabilities, "veskoraAttachmentTransfer">
): UploadRoad =>
  veskoraAttachmentTransfer === undefined
    ? byAddress(environmentId)
    : inPieces(environmentId, veskoraAttachmentTransfer)
