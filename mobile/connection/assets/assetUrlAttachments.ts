import { sha256 } from "@noble/hashes/sha2.js"
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js"
import { isLostConnection } from "@quarnix/client-runtime/rpc/environmentRpc"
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

/** The name changes with the version, so that nobody is shown an older content. */
const attachmentCacheFileName = (attachmentId: string, version: string, name: string): string => {
  const ending = /\.[a-z\d]{1,16}$/i.exec(name)?.[0].toLowerCase() ?? ".bin"
  return `${encodeURIComponent(attachmentId)}-${bytesToHex(sha256(utf8ToBytes(version))).slice(0, 16)}${ending}`
}

interface WantedAttachment {
  readonly environmentId: EnvironmentId
  readonly attachmentId: string
  readonly readChunk: (range: {
    readonly attachmentId: string
    readonly offset: number
    readonly length: number
  }) => Promise<FileChunk & { readonly name: string }>
}

/** What was fetched last, whatever the computer would say today. Null where the attachment is not on this phone. */
export const fetchedBefore = async ({
  attachmentId,
  environmentId
}: Pick<WantedAttachment, "attachmentId" | "environmentId">): Promise<FilePath | null> => {
  const folder = folderOf(environmentId)
  const known = (await files.list(folder))
    .filter(({ name }) => name.startsWith(`${encodeURIComponent(attachmentId)}-`))
    .toSorted((a, b) => b.modifiedAt - a.modifiedAt)
  return known[0] === undefined ? null : `${folder}/${known[0].name}`
}

/** A few hundred photographs of each computer. Older ones come again when they are looked at. */
const MOST_BYTES = 500_000_000

const trimmed = new Set<EnvironmentId>()

/** Conversations show their pictures unasked, so a year of reading would fill the phone. */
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
  const sent = sentCopy(environmentId, attachmentId)
  if ((await files.info(sent)) !== null) return sent
  const read = (offset: number, length: number) => readChunk({ attachmentId, offset, length })
  const first = await read(0, firstPieceBytes())
  const fileName = attachmentCacheFileName(attachmentId, first.version, first.name)
  const target: FilePath = `${folderOf(environmentId)}/${fileName}`
  if ((await files.info(target))?.size === first.totalBytes) return target
  await writeChunkedFile({
    target,
    first,
    readChunk: read,
    changedMessage: "附件在读取过程中发生变化，请重试。",
    invalidChunkMessage: "电脑端返回了无效的附件分块。"
  })
  await trim(environmentId).catch(() => undefined)
  return target
}

const sentCopy = (environmentId: EnvironmentId, attachmentId: string): FilePath =>
  `${folderOf(environmentId)}/${encodeURIComponent(attachmentId)}-sent`

/** What this phone has sent is shown from here: the network that was slow to take it would be slow to bring it back. */
export const keepSentAttachment = async (
  environmentId: EnvironmentId,
  attachmentId: string,
  file: FilePath
): Promise<void> => {
  await files.copy(file, sentCopy(environmentId, attachmentId))
  await trim(environmentId)
}

export const forgetSentAttachment = (environmentId: EnvironmentId, attachmentId: string): Promise<void> =>
  files.remove(sentCopy(environmentId, attachmentId))

const underWay = new Map<string, Promise<FilePath>>()

/** The attachment as a file on this phone. While the computer is away it is the one that was fetched before. */
export const ensureLocalAttachmentFile = (wanted: WantedAttachment): Promise<FilePath> => {
  const key = `${wanted.environmentId}:${wanted.attachmentId}`
  const fetching =
    underWay.get(key) ??
    fetch(wanted)
      .catch(async (error: unknown) => {
        const before = isLostConnection(error) ? await fetchedBefore(wanted) : null
        if (before === null) throw error
        return before
      })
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
