import { fileNames, type FilePath } from "./filePath"
import type { FileInfo, Files } from "./files"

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
 * The file itself, of which only what is used comes into memory. A new file stands there empty until its content is
 * complete: whoever comes after a crash finds nothing, as before.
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
const writeFile = async (path: FilePath, content: string | Uint8Array | Blob, keepExistingData = false) => {
  const { name, parent } = await parentOf(path, true)
  const handle = await parent.getFileHandle(name, { create: true })
  const position = keepExistingData ? (await handle.getFile()).size : 0
  const stream = await handle.createWritable({ keepExistingData })
  try {
    await stream.write({ type: "write", position, data: content as string | Uint8Array<ArrayBuffer> | Blob })
    await stream.close()
  } catch (error) {
    await stream.abort().catch(() => undefined)
    throw error
  }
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
  append: (path, bytes) => writeFile(path, bytes, true),
  move: async (from, to) => {
    const file = await readBlob(from)
    if (file === null) throw new Error("There is no file to move")
    if (from === to) return
    await writeFile(to, file)
    await remove(from)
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
  uri: async (path) => {
    const file = await readBlob(path)
    if (file === null) throw new Error("There is no file to show")
    return URL.createObjectURL(file)
  },
  releaseUri: (uri) => URL.revokeObjectURL(uri)
}
