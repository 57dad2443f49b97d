import { Directory, type File, FileMode } from "expo-file-system"
import { AnswerLost } from "../device/appWindow"
import { steppingAside, untilInFront } from "../device/foregroundHandoff"
import { fileAt } from "../storage/files/fileAt"
import type { FilePath } from "../storage/files/filePath"
import { files } from "../storage/files/files"
import { sayingFullDisk } from "../storage/files/fullDisk"
import type { SharedFile } from "./sharing"

/**
 * Puts a copy where the user wants it, under this name or one like it. Rejects where that cannot be; "unavailable" means
 * that the system lets her choose no place at all.
 */
export type SaveFile = (
  file: Omit<SharedFile, "title"> & { readonly name: string },
  signal: AbortSignal
) => Promise<"saved" | "cancelled" | "unavailable">

const PIECE_BYTES = 1_048_576

/**
 * The library derives the code from the name of a class, which a release build may have shortened. If cancelling passed for a
 * failure, the file would be offered to other apps although the user wants it nowhere.
 */
const isCancelledByUser = (error: unknown): boolean =>
  (error as { readonly code?: string }).code === "ERR_PICKER_CANCELLED" ||
  String(error).includes("cancelled by the user")

/** Where the first dialog begins. The system gives no app the downloads, nor the whole storage, where it would begin itself. */
const DOCUMENTS = "content://com.android.externalstorage.documents/document/primary%3ADocuments"

/** This file exists once a folder has been chosen. From then on the system's dialog begins in the last one. */
const HAS_CHOSEN: FilePath = "document/folder-chosen.txt"

const pickFolder = async (): Promise<Directory | "cancelled" | "unavailable"> => {
  const first = (await files.info(HAS_CHOSEN)) === null ? DOCUMENTS : undefined
  try {
    return await steppingAside(() => Directory.pickDirectoryAsync(first))
  } catch (error) {
    if (isCancelledByUser(error)) return "cancelled"
    if (error instanceof AnswerLost) throw error
    return "unavailable"
  }
}

/**
 * The library's `copy` first deletes what is at the target. The document that the system has just created would be
 * gone, and could not be written to.
 */
const writeInto = async (target: File, source: File): Promise<void> => {
  const from = source.open(FileMode.ReadOnly)
  try {
    const to = target.open(FileMode.WriteOnly)
    try {
      for (let piece = await from.readBytes(PIECE_BYTES); piece.length > 0;) {
        await to.writeBytes(piece)
        piece = await from.readBytes(PIECE_BYTES)
      }
    } finally {
      to.close()
    }
  } finally {
    from.close()
  }
}

const saveIn = async (folder: Directory, { mimeType, name, path }: Parameters<SaveFile>[0]) => {
  // Where the name is taken, the system finds one like it.
  const saved = folder.createFile(name, mimeType)
  try {
    await sayingFullDisk(writeInto(saved, fileAt(path)))
  } catch (error) {
    if (saved.exists) saved.delete()
    throw error
  }
}

export const saveFile: SaveFile = async (file, signal) => {
  await untilInFront()
  if (signal.aborted) return "cancelled"
  const folder = await pickFolder()
  if (typeof folder === "string") return folder
  if (signal.aborted) return "cancelled"
  await saveIn(folder, file)
  await files.write(HAS_CHOSEN, "").catch(() => undefined)
  return "saved"
}
