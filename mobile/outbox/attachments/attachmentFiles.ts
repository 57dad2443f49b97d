import { base64UrlToBytes, bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { randomUuid } from "../../platform/device/random"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import { safeFileName } from "../../platform/storage/files/safeFileName"
import { UserFacingError } from "../../theme/text/errorTexts"
import type { DraftComposerAttachment } from "./draftAttachment"

// Each attachment is a copy of the app's own: what the user picked may be moved or deleted before it is sent.

const FOLDER = "document/composer-attachments"

/** The path for a new copy. */
export const freshAttachmentPath = (name: string): FilePath =>
  `${FOLDER}/${randomUuid()}-${safeFileName(name)}`

/** The path of one of our copies. Anything else that a record names is left alone. */
export const ownedAttachmentPath = (fileUri: string | undefined): FilePath | null =>
  fileUri?.startsWith(`${FOLDER}/`) === true && !fileUri.slice(FOLDER.length + 1).includes("/")
    ? (fileUri as FilePath)
    : null

/** All copies that were last written before this time. */
export const attachmentFilesOlderThan = async (time: number): Promise<ReadonlyArray<FilePath>> =>
  (await files.list(FOLDER))
    .filter(({ modifiedAt }) => modifiedAt < time)
    .map(({ name }): FilePath => `${FOLDER}/${name}`)

interface Hold {
  /** How often the file is in use: shown, read or sent. */
  count: number
  readonly onFree: Set<() => void>
}

const holds = new Map<FilePath, Hold>()

export const isComposerAttachmentFileRetained = (path: FilePath): boolean => holds.has(path)

/** Keeps the file from being deleted until the returned function is called. */
export const retainComposerAttachmentFile = (path: FilePath): (() => void) => {
  const hold = holds.get(path) ?? { count: 0, onFree: new Set() }
  holds.set(path, hold)
  hold.count += 1
  let isHeld = true
  return () => {
    if (!isHeld) return
    isHeld = false
    hold.count -= 1
    if (hold.count > 0) return
    holds.delete(path)
    for (const onFree of hold.onFree) onFree()
  }
}

/** Calls `onFree` once nothing holds the file any more. Only for a file that is held now. */
export const onceAttachmentFileIsFree = (path: FilePath, onFree: () => void): void =>
  void holds.get(path)?.onFree.add(onFree)

/** The bytes of an attachment, a piece at a time. */
export interface AttachmentBytes {
  readonly size: number
  readonly read: (start: number, end: number) => Promise<Uint8Array>
}

const decodeAttachmentDataUrl = (dataUrl: string): Uint8Array => {
  const base64 = dataUrl.slice(dataUrl.indexOf(",") + 1).replace(/=+$/, "")
  return base64UrlToBytes(base64.replaceAll("+", "-").replaceAll("/", "_"))
}

/** Opens the file of an attachment. Null if the file no longer exists. */
export const openAttachmentBytes = async (
  attachment: DraftComposerAttachment
): Promise<AttachmentBytes | null> => {
  const path = ownedAttachmentPath(attachment.fileUri)
  const info = path === null ? null : await files.info(path)
  if (path !== null && info !== null) {
    return {
      size: info.size,
      read: async (start, end) => {
        const bytes = await files.readBytes(path, { start, end })
        if (bytes === null) throw new UserFacingError(`附件 ${attachment.name} 已不可用，请重新添加。`)
        return bytes
      }
    }
  }
  if (attachment.type === "file" || attachment.dataUrl === undefined) return null
  const bytes = decodeAttachmentDataUrl(attachment.dataUrl)
  return { size: bytes.length, read: async (start, end) => bytes.subarray(start, end) }
}

/** A picture as text, for computers that take no uploads. */
export const attachmentDataUrl = async (attachment: DraftComposerAttachment): Promise<string> => {
  if (attachment.type === "image" && attachment.dataUrl !== undefined) return attachment.dataUrl
  const bytes = await openAttachmentBytes(attachment)
  if (bytes === null) throw new UserFacingError(`附件 ${attachment.name} 已不可用，请重新添加图片。`)
  const text = bytesToBase64Url(await bytes.read(0, bytes.size))
  const base64 = text
    .replaceAll("-", "+")
    .replaceAll("_", "/")
    .padEnd(Math.ceil(text.length / 4) * 4, "=")
  return `data:${attachment.mimeType};base64,${base64}`
}
