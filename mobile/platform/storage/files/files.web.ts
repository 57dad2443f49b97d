import { fileNames, type FilePath } from "./filePath"
import type { FileInfo, Files } from "./files"
import { sayingFullDisk } from "./fullDisk"

/** The origin's private file system also holds the database's files; ours lie in a directory of their own. */
const HOME = "files"

const isAbsent = (error: unknown) => error instanceof DOMException && error.name === "NotFoundError"

const orAbsent = async <A, B>(found: Promise<A>, absent: B): Promise<A | B> => {
  try {
    return await found
  } catch (error) {
    if (isAbsent(error)) return absent
    throw error
  }
}

const directoryOf = async (names: ReadonlyArray<string>, create: boolean) => {
  let directory = await navigator.storage.getDirectory()
  for (const name of [HOME, ...names]) directory = await directory.getDirectoryHandle(name, { create })
  return directory
}

const parentOf = async (path: FilePath, create: boolean) => {
  const names = fileNames(path)
  return { name: names[names.length - 1] ?? "", parent: await directoryOf(names.slice(0, -1), create) }
}

/**
 * The file itself, of which only the parts that are read come into memory. A new file is empty until its content is
 * complete, so an empty one counts as absent, also after a crash.
 */
export const readBlob = async (path: FilePath): Promise<File | null> => {
  const open = async () => {
    const { name, parent } = await parentOf(path, false)
    const file = await (await parent.getFileHandle(name)).getFile()
    return file.size === 0 ? null : file
  }
  return orAbsent(open(), null)
}

/** What is written becomes the file when the stream is closed; until then the old content stays. */
const writeStream = (path: FilePath, fill: (stream: FileSystemWritableFileStream) => Promise<void>) =>
  sayingFullDisk(streamTo(path, fill))

const streamTo = async (
  path: FilePath,
  fill: (stream: FileSystemWritableFileStream) => Promise<void>
): Promise<void> => {
  const { name, parent } = await parentOf(path, true)
  const handle = await parent.getFileHandle(name, { create: true })
  const stream = await handle.createWritable()
  try {
    await fill(stream)
    await stream.close()
  } catch (error) {
    await stream.abort().catch(() => undefined)
    throw error
  }
}

const writeFile = (path: FilePath, content: string | Uint8Array | Blob) =>
  writeStream(path, (stream) => stream.write(content as string | Uint8Array<ArrayBuffer> | Blob))

const copy = async (from: FilePath, to: FilePath) => {
  const file = await readBlob(from)
  if (file === null) throw new Error("There is no file to move or copy")
  if (from !== to) await writeFile(to, file)
}

const remove = async (path: FilePath) => {
  const drop = async () => {
    const { name, parent } = await parentOf(path, false)
    await parent.removeEntry(name, { recursive: true })
  }
  await orAbsent(drop(), undefined)
}

const infoOf = async (handle: FileSystemHandle): Promise<FileInfo> => {
  if (handle.kind === "directory") return { name: handle.name, isDirectory: true, size: 0, modifiedAt: 0 }
  const file = await (handle as FileSystemFileHandle).getFile()
  return { name: handle.name, isDirectory: false, size: file.size, modifiedAt: file.lastModified }
}

const list = async (directory: FilePath): Promise<ReadonlyArray<FileInfo>> => {
  const found = await orAbsent(directoryOf(fileNames(directory), false), null)
  if (found === null) return []
  const infos: Array<Promise<FileInfo | null>> = []
  // A file may go between the listing and the look at it.
  for await (const handle of found.values()) infos.push(orAbsent(infoOf(handle), null))
  return (await Promise.all(infos)).filter(
    (info) => info !== null && (info.isDirectory || info.size > 0)
  ) as ReadonlyArray<FileInfo>
}

export const writeBlob = (path: FilePath, content: Blob): Promise<void> => writeFile(path, content)

export const files: Files = {
  readText: async (path) => (await readBlob(path))?.text() ?? null,
  readBytes: async (path, range) => {
    const file = await readBlob(path)
    if (file === null) return null
    const part = range === undefined ? file : file.slice(range.start, Math.max(range.start, range.end))
    return new Uint8Array(await part.arrayBuffer())
  },
  write: (path, content) => writeFile(path, content),
  writePieces: (path, next) =>
    writeStream(path, async (stream) => {
      for (let piece = await next(); piece !== null; piece = await next()) {
        await stream.write(piece as Uint8Array<ArrayBuffer>)
      }
    }),
  copy,
  move: async (from, to) => {
    await copy(from, to)
    if (from !== to) await remove(from)
  },
  remove,
  info: async (path) => {
    const file = await orAbsent(readBlob(path), null).catch((error: unknown) => {
      if (error instanceof DOMException && error.name === "TypeMismatchError") return "directory" as const
      throw error
    })
    const name = fileNames(path).at(-1) ?? ""
    if (file === "directory") return { name, isDirectory: true, size: 0, modifiedAt: 0 }
    return file && { name, isDirectory: false, size: file.size, modifiedAt: file.lastModified }
  },
  list,
  uri: async (path, mimeType) => {
    const file = await readBlob(path)
    if (file === null) throw new Error("There is no file to show")
    return URL.createObjectURL(file.slice(0, file.size, mimeType || file.type))
  },
  releaseUri: (uri) => URL.revokeObjectURL(uri)
}
