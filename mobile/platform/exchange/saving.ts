import { Directory, type File, FileMode } from "expo-file-system"
import { steppingAside } from "../device/foregroundHandoff"
import { fileAt } from "../storage/files/fileAt"
import type { SharedFile } from "./sharing"

/** Puts a copy where the user wants it, under this name or one like it. Rejects where the system offers no place. */
export type SaveFile = (
  file: Omit<SharedFile, "title"> & { readonly name: string },
  signal: AbortSignal
) => Promise<"saved" | "cancelled">

const PIECE_BYTES = 1_048_576

/**
 * The library makes the code of the name of a class, which a release build may have shortened. Were this taken for a
 * failure, the file would be offered to other apps after she had thought better of it.
 */
const isCancelledByUser = (error: unknown): boolean =>
  (error as { readonly code?: string }).code === "ERR_PICKER_CANCELLED" ||
  String(error).includes("cancelled by the user")

const pickFolder = async (): Promise<Directory | null> => {
  try {
    return await steppingAside(() => Directory.pickDirectoryAsync())
  } catch (error) {
    if (isCancelledByUser(error)) return null
    throw error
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

export const saveFile: SaveFile = async ({ mimeType, name, path }, signal) => {
  const folder = await pickFolder()
  if (folder === null || signal.aborted) return "cancelled"
  // Where the name is taken, the system finds one like it.
  const saved = folder.createFile(name, mimeType)
  try {
    await writeInto(saved, fileAt(path))
  } catch (error) {
    if (saved.exists) saved.delete()
    throw error
  }
  return "saved"
}
