import { Directory, File, Paths } from "expo-file-system"
import { fileNames, type FilePath } from "./filePath"

/**
 * The library leaves some letters of a name as they are, and then takes the address for none: no file could be called
 * "合同[定稿].docx".
 */
const addressOf = ([root, ...names]: ReturnType<typeof fileNames>) =>
  `${Paths[root].uri}${names.map(encodeURIComponent).join("/")}`

export const fileAt = (path: FilePath): File => new File(addressOf(fileNames(path)))

export const directoryAt = (path: FilePath): Directory => new Directory(addressOf(fileNames(path)))

/** The same for a file that is about to be written: the folder for it is there. */
export const newFileAt = (path: FilePath): File => {
  const [root, ...names] = fileNames(path)
  new Directory(addressOf([root, ...names.slice(0, -1)])).create({ intermediates: true, idempotent: true })
  return fileAt(path)
}
