import { Directory, File, FileMode, Paths } from "expo-file-system"
import { moveAsync } from "expo-file-system/legacy"
import { letScreenDraw } from "../../screen/letScreenDraw"
import { directoryAt, fileAt, newFileAt } from "./fileAt"
import { fileNames, type FilePath } from "./filePath"
import { FullDisk, sayingFullDisk } from "./fullDisk"

export interface FileInfo {
  readonly name: string
  readonly isDirectory: boolean
  /** Bytes; 0 for a directory. */
  readonly size: number
  /** Milliseconds since the epoch; 0 when the system does not say. */
  readonly modifiedAt: number
}

/** Bytes from `start` up to, not including, `end`. An end behind the last byte means the last byte. */
interface ByteRange {
  readonly start: number
  readonly end: number
}

/** Reading what is not there gives null, and removing it is no error; anything else that fails rejects. */
export interface Files {
  readonly readText: (path: FilePath) => Promise<string | null>
  readonly readBytes: (path: FilePath, range?: ByteRange) => Promise<Uint8Array | null>
  /** Replaces the whole file at once: a reader finds the old content or the new one, also after a crash. */
  readonly write: (path: FilePath, content: string | Uint8Array) => Promise<void>
  /**
   * Like `write`, for a content that comes piece by piece, of which never more than one is in memory. `next` gives null at the
   * end; when it rejects, nothing has changed. A phone that has no room for so many `bytes` does not ask for the first piece.
   */
  readonly writePieces: (
    path: FilePath,
    next: () => Promise<Uint8Array | null>,
    bytes?: number
  ) => Promise<void>
  /** Copies a file, replacing the one at its new place. */
  readonly copy: (from: FilePath, to: FilePath) => Promise<void>
  /** Moves a file, replacing the one at its new place. */
  readonly move: (from: FilePath, to: FilePath) => Promise<void>
  /** Removes a file, or a directory with everything in it. */
  readonly remove: (path: FilePath) => Promise<void>
  readonly info: (path: FilePath) => Promise<FileInfo | null>
  /** What lies directly in a directory, in no particular order; nothing when there is no such directory. */
  readonly list: (directory: FilePath) => Promise<ReadonlyArray<FileInfo>>
  /**
   * An address that images, players and uploads can load. It does not outlive the app's process: keep the
   * path, not the address. Give it back with `releaseUri` when the view that shows it goes away. Browsers show no drawing, and
   * some play no video, unless its name or `mimeType` tells of what kind it is.
   */
  readonly uri: (path: FilePath, mimeType?: string) => Promise<string>
  readonly releaseUri: (uri: string) => void
}

const fileInfo = (file: File): FileInfo => ({
  name: file.name,
  isDirectory: false,
  size: file.size,
  modifiedAt: file.modificationTime ?? 0
})

const directoryInfo = (directory: Directory): FileInfo => ({
  name: directory.name,
  isDirectory: true,
  size: 0,
  modifiedAt: directory.info().modificationTime ?? 0
})

// The move of the File class deletes what is in the way first, and a crash in between would lose both.
// This one is a single rename.
const rename = (from: File, to: File) => moveAsync({ from: from.uri, to: to.uri })

/** How many entries are read before the screen may be drawn again. So many take a few milliseconds. */
const ENTRIES_AT_ONCE = 50

let temporaryFiles = 0
const tidied = new Set<FilePath>()

/** A new file below the same root as `path`, because only there a move is a single rename. */
const newTemporaryFile = (path: FilePath): File => {
  const folder: FilePath = `${fileNames(path)[0]}/unfinished`
  if (!tidied.has(folder)) {
    tidied.add(folder)
    // These files are from writes that the end of the app has cut short. Nothing continues them.
    const left = directoryAt(folder)
    if (left.exists) left.delete()
  }
  return newFileAt(`${folder}/${++temporaryFiles}.tmp`)
}

/** Writes a temporary file, which replaces the target in one step once it is complete. */
export const replaceFile = (path: FilePath, fill: (temporary: File) => Promise<void>) =>
  sayingFullDisk(replaceWith(path, fill))

const replaceWith = async (path: FilePath, fill: (temporary: File) => Promise<void>) => {
  const target = newFileAt(path)
  const temporary = newTemporaryFile(path)
  try {
    await fill(temporary)
    await rename(temporary, target)
  } catch (error) {
    if (temporary.exists) temporary.delete()
    throw error
  }
}

/**
 * Writes through a handle, which goes on until everything is written or there is no room. The library's `write` takes as many
 * bytes as there is room for, and says nothing of the rest.
 */
const writeBytes = async (file: File, next: () => Promise<Uint8Array | null>) => {
  const handle = file.open(FileMode.WriteOnly)
  try {
    for (let piece = await next(); piece !== null; piece = await next()) await handle.writeBytes(piece)
  } finally {
    handle.close()
  }
}

/** Half a file would take the last room from what else is written meanwhile, such as a message. */
const refuseWithoutRoom = (bytes: number) => {
  // Some systems do not say how much room there is.
  if (bytes > (Paths.availableDiskSpace || Infinity))
    throw new FullDisk(`There is no room for ${bytes} bytes.`)
}

export const files: Files = {
  readText: async (path) => {
    const file = fileAt(path)
    return file.exists ? file.text() : null
  },
  readBytes: async (path, range) => {
    const file = fileAt(path)
    if (!file.exists) return null
    if (range === undefined) return file.bytes()
    const handle = file.open(FileMode.ReadOnly)
    try {
      const end = Math.min(range.end, handle.size ?? 0)
      if (range.start >= end) return new Uint8Array()
      handle.offset = range.start
      return await handle.readBytes(end - range.start)
    } finally {
      handle.close()
    }
  },
  write: (path, content) => {
    if (typeof content === "string") return replaceFile(path, (temporary) => temporary.write(content))
    const pieces = [content]
    return files.writePieces(path, async () => pieces.pop() ?? null)
  },
  writePieces: async (path, next, bytes = 0) => {
    refuseWithoutRoom(bytes)
    return replaceFile(path, (temporary) => writeBytes(temporary, next))
  },
  copy: async (from, to) => {
    const file = fileAt(from)
    // Otherwise the folder for the copy would be created, and stay there with nothing in it.
    if (!file.exists) throw new Error("There is no file to copy")
    refuseWithoutRoom(file.size)
    return replaceFile(to, (temporary) => file.copy(temporary, { overwrite: true }))
  },
  move: async (from, to) => rename(fileAt(from), newFileAt(to)),
  remove: async (path) => {
    const file = fileAt(path)
    if (file.exists) return file.delete()
    const directory = directoryAt(path)
    if (directory.exists) directory.delete()
  },
  info: async (path) => {
    const file = fileAt(path)
    if (file.exists) return fileInfo(file)
    const directory = directoryAt(path)
    return directory.exists ? directoryInfo(directory) : null
  },
  list: async (path) => {
    const directory = directoryAt(path)
    if (!directory.exists) return []
    const found: Array<FileInfo> = []
    for (const { isDirectory, uri } of directory.listAsRecords()) {
      // Nothing else runs while the system is asked about an entry, and after a year there are thousands of them.
      if (found.length % ENTRIES_AT_ONCE === ENTRIES_AT_ONCE - 1) await letScreenDraw()
      found.push(isDirectory ? directoryInfo(new Directory(uri)) : fileInfo(new File(uri)))
    }
    return found
  },
  uri: async (path) => fileAt(path).uri,
  releaseUri: () => undefined
}
