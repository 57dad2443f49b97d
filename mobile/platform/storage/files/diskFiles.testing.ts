import { promises as disk } from "node:fs"
import * as path from "node:path"
import { fileNames, type FilePath } from "./filePath"
import type { FileInfo, Files } from "./files"

const orAbsent = async <A, B>(found: Promise<A>, absent: B): Promise<A | B> => {
  try {
    return await found
  } catch (error) {
    if (error instanceof Error && "code" in error && error.code === "ENOENT") return absent
    throw error
  }
}

/** Real files below a folder, written as the phone writes them: elsewhere, and then moved to their place. */
export const diskFilesIn = (folder: string): Files => {
  const at = (file: FilePath) => path.join(folder, ...fileNames(file))
  const place = async (file: FilePath) => {
    await disk.mkdir(path.dirname(at(file)), { recursive: true })
    return at(file)
  }
  const infoOf = async (name: string): Promise<FileInfo> => {
    const stats = await disk.stat(name)
    const isDirectory = stats.isDirectory()
    return { name: path.basename(name), isDirectory, size: stats.size, modifiedAt: stats.mtimeMs }
  }
  let temporaryFiles = 0
  const replace = async (file: FilePath, fill: (temporary: string) => Promise<void>) => {
    const target = await place(file)
    const temporary = await place(`${fileNames(file)[0]}/unfinished/${process.pid}-${++temporaryFiles}.tmp`)
    try {
      await fill(temporary)
      await disk.rename(temporary, target)
    } catch (error) {
      await disk.rm(temporary, { force: true })
      throw error
    }
  }
  return {
    readText: (file) => orAbsent(disk.readFile(at(file), "utf8"), null),
    readBytes: (file, range) =>
      orAbsent(
        disk.open(at(file)).then(async (handle) => {
          try {
            const { size } = await handle.stat()
            const { end, start } = range ?? { start: 0, end: size }
            const bytes = new Uint8Array(Math.max(0, Math.min(end, size) - start))
            await handle.read(bytes, 0, bytes.length, start)
            return bytes
          } finally {
            await handle.close()
          }
        }),
        null
      ),
    write: (file, content) => replace(file, (temporary) => disk.writeFile(temporary, content)),
    writePieces: (file, next) =>
      replace(file, async (temporary) => {
        await disk.writeFile(temporary, "")
        for (let piece = await next(); piece !== null; piece = await next()) {
          await disk.appendFile(temporary, piece)
        }
      }),
    copy: (from, to) => replace(to, (temporary) => disk.copyFile(at(from), temporary)),
    move: async (from, to) => disk.rename(at(from), await place(to)),
    remove: (file) => disk.rm(at(file), { recursive: true, force: true }),
    info: (file) => orAbsent(infoOf(at(file)), null),
    list: async (directory) => {
      const names = await orAbsent(disk.readdir(at(directory)), [])
      const infos = await Promise.all(
        names.map((name) => orAbsent(infoOf(path.join(at(directory), name)), null))
      )
      return infos.filter((info) => info !== null)
    },
    uri: async (file) => `file://${at(file)}`,
    releaseUri: () => undefined
  }
}
