import { makeTurns } from "@quarnix/shared/turns"
import { fetchedBefore } from "../../../connection/assets/assetUrlAttachments"
import { writeVideoThumbnail } from "../../../platform/media/videoThumbnail"
import type { FilePath } from "../../../platform/storage/files/filePath"
import { files } from "../../../platform/storage/files/files"
import type { BringFile, ComputerFile, ReadBytes } from "../computerFile"
import { localCopy } from "../localCopy"
import { videoBeginning } from "./videoBeginning"

const LIMIT_MS = 15_000

/** What a thumbnail is made of. There is never more than one. */
const BEGINNING: FilePath = "cache/video-beginning"

const inTurn = makeTurns()

/** Videos that this phone could not read. They are not fetched for it again as long as the app runs. */
const unreadable = new Set<string>()

const withinLimit = async (work: Promise<void>): Promise<void> => {
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error("No picture came of the video")), LIMIT_MS)
  })
  await Promise.race([work, late]).finally(() => clearTimeout(timer))
}

const whatIsHere = async ({ environmentId, resource }: ComputerFile): Promise<ReadBytes | null> => {
  if (resource._tag !== "attachment") return null
  const path = await fetchedBefore({ environmentId, attachmentId: resource.attachmentId })
  if (path === null) return null
  return async (start, length) =>
    (await files.readBytes(path, { start, end: start + length })) ?? new Uint8Array()
}

const makerOf =
  (file: ComputerFile, readThere: ReadBytes | null): BringFile =>
  async (thumbnail) => {
    const read = (await whatIsHere(file)) ?? readThere
    if (read === null) throw new Error("The video cannot be reached")
    try {
      await files.write(BEGINNING, await videoBeginning(read))
      await withinLimit(writeVideoThumbnail(BEGINNING, thumbnail)).catch((error: unknown) => {
        unreadable.add(JSON.stringify(file.resource))
        throw error
      })
    } finally {
      await files.remove(BEGINNING)
    }
    return "image/jpeg"
  }

const notYet: BringFile = () => Promise.reject(new Error("There is no thumbnail yet"))

/**
 * The first picture of a video, as a file of this phone. Videos have theirs made one after the other, and those that
 * nobody wants to see any more when their turn comes have none. Null where none can be had.
 */
export const loadVideoThumbnail = async (
  file: ComputerFile,
  read: ReadBytes | null,
  signal: AbortSignal
): Promise<FilePath | null> => {
  const known = await localCopy(file, notYet, "thumbnail").catch(() => null)
  if (known !== null) return known
  const make = async () =>
    signal.aborted || unreadable.has(JSON.stringify(file.resource))
      ? null
      : localCopy(file, makerOf(file, read), "thumbnail")
  return inTurn(make).catch(() => null)
}
