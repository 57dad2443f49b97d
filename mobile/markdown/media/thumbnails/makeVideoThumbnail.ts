import { fetchedBefore } from "../../../connection/assets/assetUrlAttachments"
import { writeVideoThumbnail } from "../../../platform/media/videoThumbnail"
import type { FilePath } from "../../../platform/storage/files/filePath"
import { files } from "../../../platform/storage/files/files"
import type { ComputerFile, ReadBytes } from "../computerFile"
import { drawInTurn, type MakeThumbnail } from "./loadThumbnail"
import { videoBeginning } from "./videoBeginning"

const LIMIT_MS = 15_000

/** The beginning of the video of which a thumbnail is being made. There is never more than one. */
const BEGINNING: FilePath = "cache/video-beginning"

/** Videos that this phone could not read. They are not fetched again for a thumbnail until the app restarts. */
const unreadable = new Set<string>()

const withinLimit = async (work: Promise<void>): Promise<void> => {
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error("No picture came of the video")), LIMIT_MS)
  })
  await Promise.race([work, late]).finally(() => clearTimeout(timer))
}

/** Reads a video that this phone has sent or played before from the phone's own copy. */
const readerHere = async ({ environmentId, resource }: ComputerFile): Promise<ReadBytes | null> => {
  if (resource._tag !== "attachment") return null
  const path = await fetchedBefore({ environmentId, attachmentId: resource.attachmentId })
  if (path === null) return null
  return async (start, length) =>
    (await files.readBytes(path, { start, end: start + length })) ?? new Uint8Array()
}

/** Makes the thumbnail of a video. `readThere` reads the video on its computer, and is null if that can't be asked. */
export const makeVideoThumbnail =
  (file: ComputerFile, readThere: ReadBytes | null): MakeThumbnail =>
  async (thumbnail) => {
    const name = JSON.stringify(file.resource)
    const read = (await readerHere(file)) ?? readThere
    if (read === null || unreadable.has(name)) throw new Error("The video cannot be read")
    const beginning = await videoBeginning(read)
    await drawInTurn(async () => {
      try {
        await files.write(BEGINNING, beginning)
        await withinLimit(writeVideoThumbnail(BEGINNING, thumbnail)).catch((error: unknown) => {
          unreadable.add(name)
          throw error
        })
      } finally {
        await files.remove(BEGINNING)
      }
    })
  }
