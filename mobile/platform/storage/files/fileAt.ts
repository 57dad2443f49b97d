import { Directory, File, Paths } from "expo-file-system"
import { fileNames, type FilePath } from "./filePath"

/**
 * The library does not encode some characters of a name, and then refuses the address as invalid: no file could be called
 * "合同[定稿].docx".
 */
const addressOf = ([root, ...names]: ReturnType<typeof fileNames>) =>
  `${Paths[root].uri}${names.map(encodeURIComponent).join("/")}`

export const fileAt = (path: FilePath): File => new File(addressOf(fileNames(path)))

export const directoryAt = (path: FilePath): Directory => new Directory(addressOf(fileNames(path)))

/** A file that is about to be written. Also creates its folder. */
export const newFileAt = (path: FilePath): File => {
  const [root, ...names] = fileNames(path)
  new Directory(addressOf([root, ...names.slice(0, -1)])).create({ intermediates: true, idempotent: true })
  return fileAt(path)
}
