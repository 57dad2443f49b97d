import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { makeTurns } from "@quarnix/shared/turns"
import { comesInPieces, fetchAttachment } from "../../connection/assets/assetUrls"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import { FullDisk } from "../../platform/storage/files/fullDisk"
import { DownloadCancelled } from "../../platform/storage/files/writeChunkedFile"
import { videoMimeType } from "../links/mediaTypes"
import { type BringFile, bringerOf, bringFrom, type ComputerFile, isMeant, versionOf } from "./computerFile"
import { lastCopy, localCopy } from "./localCopy"
import type { MediaActionsSource } from "./useFileShare"

/** A copy on this phone, or an address of the computer. */
export interface FoundFile {
  readonly copy: FilePath | null
  readonly address: string | null
  /** False where the file should be looked for again when the connection changes, as this is an earlier copy or none. */
  readonly isCurrent: boolean
}

interface Surroundings {
  readonly isConnected: boolean
  readonly capabilities: ExecutionEnvironmentCapabilities | undefined
  /** Where a computer in the same network serves the file. It may have no address for one outside of the present case. */
  readonly address: string | null
  /** The view that plays a film. Once it is closed, no more of the film comes: that may be hundreds of megabytes. */
  readonly player?: { readonly closed: AbortSignal; readonly onProgress: Parameters<BringFile>[2] }
}

interface Queue {
  readonly inTurn: ReturnType<typeof makeTurns>
  readonly waiting: Array<() => Promise<void>>
}

/** Each computer has its own queue: if it falls asleep in the middle of a picture, those of other computers still come. */
const queues = new Map<EnvironmentId, Queue>()

/**
 * Brings a computer's pictures over the connection one after another: on a slow network, the requests of many at once would all
 * time out before the first picture is here. The one that was asked for last comes next, as the user has scrolled to it.
 */
const oneByOne = <A>(environmentId: EnvironmentId, bring: () => Promise<A>): Promise<A> => {
  const queue = queues.get(environmentId) ?? { inTurn: makeTurns(), waiting: [] }
  queues.set(environmentId, queue)
  return new Promise((resolve, reject) => {
    queue.waiting.push(() => bring().then(resolve, reject))
    void queue.inTurn(async () => queue.waiting.pop()?.())
  })
}

const isWebPage = async (path: FilePath): Promise<boolean> => {
  const beginning = await files.readBytes(path, { start: 0, end: 100 })
  return /^\s*<(?:!doctype html|html)/i.test(String.fromCharCode(...(beginning ?? [])))
}

/**
 * Brings a picture from its address. If that has expired, the computer may answer with an error, or with a web page, which must
 * not be kept as the picture. It then comes the other way, if there is one.
 */
const bringPicture =
  (address: string, otherwise: BringFile | null): BringFile =>
  async (path, signal) => {
    try {
      const mimeType = await bringFrom(async () => address)(path, signal)
      if (!(await isWebPage(path))) return mimeType
      await files.remove(path)
      throw new Error("The computer answered with a web page")
    } catch (error) {
      if (otherwise === null || error instanceof FullDisk) throw error
      return otherwise(path, signal)
    }
  }

/**
 * Finds a file for a view that shows it. Pictures and what was sent along are copied to this phone first. So are other films over
 * the relay; a computer in the same network plays them itself. Null if the phone cannot have the file.
 */
export const findFile = async (
  file: MediaActionsSource & ComputerFile,
  { address, capabilities, isConnected, player }: Surroundings
): Promise<FoundFile | null> => {
  const { environmentId, resource } = file
  const isFilm = videoMimeType(file) !== null
  if (comesInPieces(resource, capabilities)) {
    const fetch = () => fetchAttachment(environmentId, resource)
    const copy = (await lastCopy(file)) ?? (await (isFilm ? fetch() : oneByOne(environmentId, fetch)))
    return { copy, address: null, isCurrent: true }
  }
  const findBefore = async () => {
    const copy = await lastCopy(file)
    return copy && { copy, address: null, isCurrent: false }
  }
  if (!isConnected) return findBefore()
  if (!(await isMeant(file))) return null
  if (isFilm && address !== null) return { copy: null, address, isCurrent: true }
  const bringer = bringerOf(file, capabilities)
  const overConnection: BringFile | null =
    bringer &&
    (isFilm
      ? (path, signal) => bringer(path, player?.closed ?? signal, player?.onProgress)
      : (path, signal) => oneByOne(environmentId, () => bringer(path, signal)))
  const bring = address === null ? overConnection : bringPicture(address, overConnection)
  // The phone may have a copy from when it was in the same network as the computer.
  if (bring === null) return findBefore()
  const road = { bring, version: () => versionOf(file, capabilities) }
  const bringCopy = (): Promise<FilePath> =>
    localCopy(file, road).catch((error: unknown) => {
      // The film was closed, and opened again before the last piece of the first time was here.
      if (error instanceof DownloadCancelled && player?.closed.aborted === false) return bringCopy()
      throw error
    })
  try {
    return { copy: await bringCopy(), address: null, isCurrent: true }
  } catch (error) {
    if (address === null || !(error instanceof FullDisk)) throw error
    return { copy: null, address, isCurrent: false }
  }
}
