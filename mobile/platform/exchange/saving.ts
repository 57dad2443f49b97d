import { Directory, File, Paths } from "expo-file-system"
import { beginForegroundHandoff } from "../device/foregroundHandoff"
import { fileNames } from "../storage/filePath"
import { freeName } from "./freeName"
import type { SharedFile } from "./sharing"

/** Puts a copy where the user wants it, under this name or one like it. Rejects where the system offers no place. */
export type SaveFile = (
  file: Omit<SharedFile, "title"> & { readonly name: string },
  signal: AbortSignal
) => Promise<"saved" | "cancelled">

const isCancelledByUser = (error: unknown): boolean => {
  const { code, message = "" } = error as { readonly code?: string; readonly message?: string }
  return code === "ERR_FILESYSTEM_CANCELED" || /cancel(?:led|ed) by the user/i.test(message)
}

const pickFolder = async (): Promise<Directory | null> => {
  const comeBack = beginForegroundHandoff()
  try {
    return await Directory.pickDirectoryAsync()
  } catch (error) {
    if (isCancelledByUser(error)) return null
    throw error
  } finally {
    comeBack()
  }
}

export const saveFile: SaveFile = async ({ mimeType, name, path }, signal) => {
  const folder = await pickFolder()
  if (folder === null || signal.aborted) return "cancelled"
  const taken = new Set(folder.list().map((entry) => entry.name))
  const saved = folder.createFile(freeName(name, taken), mimeType)
  const [root, ...names] = fileNames(path)
  try {
    await new File(Paths[root], ...names).copy(saved, { overwrite: true })
  } catch (error) {
    if (saved.exists) saved.delete()
    throw error
  }
  return "saved"
}
