import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import { folderOfId } from "../../platform/storage/files/folderOfId"
import {
  firstPieceBytes,
  type FileChunk,
  writeChunkedFile
} from "../../platform/storage/files/writeChunkedFile"

// Attachments of computers that hand them out in pieces: each is fetched once, and shown from here afterwards.

const FOLDER = "cache/attachments"

const folderOf = (environmentId: EnvironmentId): FilePath => folderOfId(FOLDER, environmentId)

const copyOf = ({ attachmentId, environmentId }: Attachment): FilePath =>
  `${folderOf(environmentId)}/${encodeURIComponent(attachmentId)}`

interface Attachment {
  readonly environmentId: EnvironmentId
  readonly attachmentId: string
}

interface WantedAttachment extends Attachment {
  readonly readChunk: (range: {
    readonly attachmentId: string
    readonly offset: number
    readonly length: number
  }) => Promise<FileChunk>
}

/** The copy on this phone. Null if there is none. */
export const fetchedBefore = async (attachment: Attachment): Promise<FilePath | null> => {
  const copy = copyOf(attachment)
  return (await files.info(copy)) === null ? null : copy
}

/** Room for a few hundred photographs of each computer. Older ones come again when they are looked at. */
const MOST_BYTES = 500_000_000

const trimmed = new Set<EnvironmentId>()

/** Deletes the oldest attachments: conversations show their pictures unasked, so a year of reading would fill the phone. */
const trim = async (environmentId: EnvironmentId): Promise<void> => {
  if (trimmed.has(environmentId)) return
  trimmed.add(environmentId)
  const folder = folderOf(environmentId)
  const latestFirst = (await files.list(folder)).toSorted((a, b) => b.modifiedAt - a.modifiedAt)
  let bytes = 0
  for (const { name, size } of latestFirst) {
    bytes += size
    if (bytes > MOST_BYTES) await files.remove(`${folder}/${name}`)
  }
}

const fetch = async (wanted: WantedAttachment): Promise<FilePath> => {
  const { attachmentId, environmentId, readChunk } = wanted
  const read = (offset: number, length: number) => readChunk({ attachmentId, offset, length })
  const target = copyOf(wanted)
  await writeChunkedFile({
    target,
    first: await read(0, firstPieceBytes()),
    readChunk: read,
    changedMessage: "附件在读取过程中发生变化，请重试。",
    invalidChunkMessage: "电脑端返回了无效的附件分块。"
  })
  await trim(environmentId).catch(() => undefined)
  return target
}

/**
 * Keeps a file that this phone has sent, to show it from here: the network that was slow to take it would be slow to bring it
 * back.
 */
export const keepSentAttachment = async (
  environmentId: EnvironmentId,
  attachmentId: string,
  file: FilePath
): Promise<void> => {
  await files.copy(file, copyOf({ environmentId, attachmentId }))
  await trim(environmentId)
}

export const forgetSentAttachment = (environmentId: EnvironmentId, attachmentId: string): Promise<void> =>
  files.remove(copyOf({ environmentId, attachmentId }))

const underWay = new Map<string, Promise<FilePath>>()

/** The attachment as a file on this phone. An attachment never changes, so it is fetched only once. */
export const ensureLocalAttachmentFile = (wanted: WantedAttachment): Promise<FilePath> => {
  const key = `${wanted.environmentId}:${wanted.attachmentId}`
  const fetching =
    underWay.get(key) ??
    fetchedBefore(wanted)
      .then((known) => known ?? fetch(wanted))
      .finally(() => underWay.delete(key))
  underWay.set(key, fetching)
  return fetching
}

/**
 * Deletes the attachments of one computer, or of all. Waits for downloads first: they would leave their files behind, and a
 * browser removes no folder in which a file is being written.
 */
export const clearAttachmentChunkCache = async (environmentId?: EnvironmentId): Promise<void> => {
  const begins = environmentId === undefined ? "" : `${environmentId}:`
  const coming = [...underWay].flatMap(([key, file]) => (key.startsWith(begins) ? [file] : []))
  await Promise.allSettled(coming)
  await files.remove(environmentId === undefined ? FOLDER : folderOf(environmentId))
}
