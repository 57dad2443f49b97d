import { isRelayOnlyBackendOrigin } from "@quarnix/client-runtime/relay/relayPairing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { squashAtomCommandFailure } from "@quarnix/client-runtime/state/commandResult"
import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type {
  ChatFileAttachment,
  ChatImageAttachment,
  InlineChatImageAttachment
} from "@quarnix/contracts/orchestration/turnInputs"
import type { AttachmentCreateUploadUrlInput } from "@quarnix/contracts/workspace/assets"
import * as Predicate from "effect/Predicate"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { findAsset } from "../../connection/assetUrls"
import { resolveAssetUrl } from "../../connection/assetUrlState"
import { attachmentEnvironment } from "../../connection/environmentAttachments"
import { environmentSession } from "../../connection/environmentCatalog"
import { files } from "../../platform/storage/files"
import { upload } from "../../platform/storage/upload"
import { asking } from "./asking"
import {
  attachmentDataUrl,
  freshAttachmentPath,
  holdAttachmentFile,
  openAttachmentBytes,
  ownedAttachmentPath
} from "./attachmentFiles"
import type { DraftComposerAttachment } from "./draftAttachment"
import {
  type AttachmentTransferClient,
  CANCELLED,
  refuseCancelled,
  uploadAttachmentViaTransfer,
  veskoraAttachmentRpc
} from "./transferUpload"

/** What a turn carries: a reference to what the computer holds, or a picture itself. */
export type TurnAttachment = ChatImageAttachment | ChatFileAttachment | InlineChatImageAttachment

/** The computer is still reading a file. The upload stands, and is asked after again later. */
export class AttachmentsNotReadyError extends Error {
  override readonly name = "AttachmentsNotReadyError"
}

export interface TurnAttachmentsInput {
  readonly environmentId: EnvironmentId
  readonly attachments: ReadonlyArray<DraftComposerAttachment>
  readonly capabilities: Pick<
    ExecutionEnvironmentCapabilities,
    "attachmentUploads" | "veskoraAttachmentTransfer"
  >
  readonly signal?: AbortSignal
  readonly onProgress?: (attachmentId: string, fraction: number) => void
  readonly onStatus?: (
    attachmentId: string,
    status: "ready" | "processing" | "failed",
    message?: string
  ) => void
  /** Keeps the uploads on the disk before anything refers to them. False: the message is no longer what it was. */
  readonly keepUploads?: (attachments: ReadonlyArray<DraftComposerAttachment>) => Promise<boolean>
}

const POLL_MS = 1500
/** A long file is read for minutes. Meanwhile other messages go out. */
const LONGEST_WAIT_MS = 30_000

const PARSING_FAILED = "附件解析失败，请重试。"

const hasTag = (error: unknown, tag: string) => Predicate.isTagged(error, tag)

const isUnknownToComputer = (error: unknown): boolean =>
  hasTag(error, "AssetAttachmentNotFoundError") ||
  (hasTag(error, "VeskoraAttachmentError") &&
    Predicate.hasProperty(error, "reason") &&
    error.reason === "not_found")

const reference = (
  { mimeType, name, sizeBytes, type }: DraftComposerAttachment,
  id: string
): ChatImageAttachment | ChatFileAttachment => ({ type, id, name, mimeType, sizeBytes })

const inlineImage = async (attachment: DraftComposerAttachment): Promise<InlineChatImageAttachment> => {
  const { mimeType, name, sizeBytes } = attachment
  return { type: "image", name, mimeType, sizeBytes, dataUrl: await attachmentDataUrl(attachment) }
}

/** One way to bring files to a computer. */
interface Road {
  /** Whether an earlier upload is still there. Null: it has to be sent again. */
  readonly find: (attachmentId: string) => Promise<"ready" | "processing" | null>
  readonly send: (
    attachment: DraftComposerAttachment,
    signal: AbortSignal,
    onProgress: (fraction: number) => void
  ) => Promise<{ readonly id: string; readonly status: "ready" | "processing" }>
  readonly forget: (attachmentId: string) => Promise<unknown>
}

const statusOf = async (client: AttachmentTransferClient, attachmentId: string) => {
  const { items } = await client.status({ attachmentIds: [attachmentId] })
  const item = items.find(({ id }) => id === attachmentId)
  if (item === undefined) throw new Error("电脑端没有返回附件解析状态。")
  if (item.status === "failed") throw new Error(item.message ?? PARSING_FAILED)
  return item.status
}

const inPieces = (
  environmentId: EnvironmentId,
  capability: NonNullable<ExecutionEnvironmentCapabilities["veskoraAttachmentTransfer"]>
): Road => {
  const client = veskoraAttachmentRpc(environmentId)
  return {
    find: async (attachmentId) => {
      try {
        return await statusOf(client, attachmentId)
      } catch (error) {
        if (isUnknownToComputer(error)) return null
        throw error
      }
    },
    send: async (attachment, signal, onProgress) => {
      const sent = await uploadAttachmentViaTransfer({ client, attachment, capability, signal, onProgress })
      return { id: sent.attachment.id, status: sent.status }
    },
    forget: (attachmentId) => client.discard({ attachmentId })
  }
}

const baseUrlOf = (environmentId: EnvironmentId): string => {
  const connection = appAtomRegistry.get(environmentSession.preparedConnectionValueAtom(environmentId))
  if (connection === null) throw new Error("电脑未连接。")
  if (isRelayOnlyBackendOrigin(connection.httpBaseUrl)) {
    throw new Error("这台电脑只经中转连接，暂时收不了附件。请更新电脑上的梧岚。")
  }
  return connection.httpBaseUrl
}

/** A picture from an older draft lies in the record itself, and becomes a file for as long as it is sent. */
const withFile = async <A>(
  attachment: DraftComposerAttachment,
  use: (path: ReturnType<typeof freshAttachmentPath>) => Promise<A>
): Promise<A> => {
  const own = ownedAttachmentPath(attachment.fileUri)
  if (own !== null && (await files.info(own)) !== null) return use(own)
  const bytes = await openAttachmentBytes(attachment)
  if (bytes === null) throw new Error(`附件 ${attachment.name} 已不可用，请重新添加。`)
  const path = freshAttachmentPath(attachment.name)
  await files.write(path, await bytes.read(0, bytes.size))
  try {
    return await use(path)
  } finally {
    await files.remove(path)
  }
}

const byAddress = (environmentId: EnvironmentId): Road => {
  const createUploadUrl = asking(environmentId, attachmentEnvironment.createUploadUrl)
  const forget = (attachmentId: string) =>
    asking(environmentId, attachmentEnvironment.remove)({ attachmentId })
  return {
    forget,
    find: async (attachmentId) => {
      const found = await findAsset(environmentId, { _tag: "attachment", attachmentId })
      if (AsyncResult.isSuccess(found)) return "ready"
      const error = AsyncResult.isFailure(found) ? squashAtomCommandFailure(found) : null
      if (isUnknownToComputer(error)) return null
      throw error
    },
    send: async (attachment, signal, onProgress) => {
      const { mimeType, name, sizeBytes, type } = attachment
      const baseUrl = baseUrlOf(environmentId)
      const { attachmentId, relativeUrl } = await createUploadUrl({
        type,
        name,
        mimeType,
        sizeBytes
      } as AttachmentCreateUploadUrlInput)
      try {
        const url = resolveAssetUrl(baseUrl, relativeUrl)
        if (url === null) throw new Error(`上传 ${name} 失败。`)
        const status = await withFile(attachment, (path) =>
          upload(url, path, { mimeType, signal, onProgress })
        )
        if (status < 200 || status >= 300) throw new Error(`上传 ${name} 失败（${status}）。`)
        return { id: attachmentId, status: "ready" }
      } catch (error) {
        await forget(attachmentId).catch(() => undefined)
        throw error
      }
    }
  }
}

const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

/** The records with the uploads written into them. Those that had them already stay the same objects. */
const withUploads = (
  attachments: ReadonlyArray<DraftComposerAttachment>,
  taken: ReadonlyArray<TurnAttachment>,
  environmentId: EnvironmentId
): ReadonlyArray<DraftComposerAttachment> =>
  attachments.map((attachment, index) => {
    const turn = taken[index]
    if (turn === undefined || !("id" in turn)) return attachment
    const { remoteStatus, remoteStatusMessage, ...rest } = attachment
    const isKnown =
      rest.uploadedAttachmentId === turn.id &&
      rest.uploadEnvironmentId === environmentId &&
      remoteStatus === undefined &&
      remoteStatusMessage === undefined
    return isKnown
      ? attachment
      : ({
          ...rest,
          uploadedAttachmentId: turn.id,
          uploadEnvironmentId: environmentId
        } as DraftComposerAttachment)
  })

/**
 * Brings all attachments of a message to its computer, one after another, and answers with what the turn refers to. What
 * is there already is not sent again. Null when that was cancelled, or the message has changed meanwhile.
 */
export const prepareTurnAttachments = async ({
  attachments,
  capabilities: { attachmentUploads = false, veskoraAttachmentTransfer },
  environmentId,
  keepUploads,
  onProgress,
  onStatus,
  signal = new AbortController().signal
}: TurnAttachmentsInput): Promise<ReadonlyArray<TurnAttachment> | null> => {
  const road =
    veskoraAttachmentTransfer === undefined
      ? byAddress(environmentId)
      : inPieces(environmentId, veskoraAttachmentTransfer)
  const takesImages = attachmentUploads || veskoraAttachmentTransfer !== undefined
  /** Sent just now. They go again if nothing will refer to them. */
  const sent: Array<string> = []
  const processing: Array<{ readonly localId: string; readonly id: string }> = []

  const bring = async (attachment: DraftComposerAttachment): Promise<TurnAttachment> => {
    refuseCancelled(signal)
    if (attachment.type === "image" && !takesImages) return inlineImage(attachment)
    const { id: localId, uploadedAttachmentId: known, uploadEnvironmentId } = attachment
    const found = known !== undefined && uploadEnvironmentId === environmentId ? await road.find(known) : null
    let id = known ?? ""
    let status = found
    if (status === null) {
      const path = ownedAttachmentPath(attachment.fileUri)
      const letGo = path === null ? () => undefined : holdAttachmentFile(path)
      try {
        const arrived = await road.send(attachment, signal, (fraction) => onProgress?.(localId, fraction))
        id = arrived.id
        status = arrived.status
        sent.push(id)
      } finally {
        letGo()
      }
    }
    onStatus?.(localId, status)
    if (status === "processing") processing.push({ localId, id })
    return reference(attachment, id)
  }

  const waitUntilRead = async () => {
    const giveUpAt = Date.now() + LONGEST_WAIT_MS
    for (const { id, localId } of processing) {
      while ((await road.find(id)) === "processing") {
        refuseCancelled(signal)
        if (Date.now() >= giveUpAt) throw new AttachmentsNotReadyError("附件还在解析")
        await pause(POLL_MS)
      }
      onStatus?.(localId, "ready")
    }
  }

  const taken: Array<TurnAttachment> = []
  const forgetSent = async () => {
    for (const id of sent) await road.forget(id).catch(() => undefined)
  }
  const keep = async (): Promise<boolean> => {
    const kept = withUploads(attachments, taken, environmentId)
    const isNew = kept.some((attachment, index) => attachment !== attachments[index])
    return !isNew || keepUploads === undefined || keepUploads(kept)
  }
  try {
    for (const attachment of attachments) taken.push(await bring(attachment))
    // Written down before the wait: a restart meanwhile finds the uploads again.
    if (!(await keep())) {
      await forgetSent()
      return null
    }
    await waitUntilRead()
    refuseCancelled(signal)
    return taken
  } catch (error) {
    if (taken.length < attachments.length) await forgetSent()
    if (signal.aborted || (error instanceof Error && error.message === CANCELLED)) return null
    throw error
  }
}

/** Removes uploads that no message will refer to. What the computer no longer knows is gone already. */
export const releasePendingAttachmentUploads = async (
  environmentId: EnvironmentId,
  attachmentIds: ReadonlyArray<string>
): Promise<void> => {
  const remove = asking(environmentId, attachmentEnvironment.remove)
  for (const attachmentId of attachmentIds) {
    await remove({ attachmentId }).catch((error: unknown) => {
      if (!isUnknownToComputer(error)) throw error
    })
  }
}
