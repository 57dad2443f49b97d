import { File } from "expo-file-system"
import { moveAsync } from "expo-file-system/legacy"
import { defaultDatabaseDirectory } from "expo-sqlite"
import { openExpoDatabase } from "./expoDatabaseEngine"

/** Renames a database that is not open. Does nothing if it does not exist, or if the new name is taken. */
export type RenameDatabase = (from: string, to: string) => Promise<void>

const fileOf = (name: string) => new File(`file://${encodeURI(String(defaultDatabaseDirectory))}`, name)

export const renameDatabase: RenameDatabase = async (from, to) => {
  if (!fileOf(from).exists || fileOf(to).exists) return
  // Closing the database brings into its file what still lies in the log beside it.
  await (await openExpoDatabase(from)).close()
  await moveAsync({ from: fileOf(from).uri, to: fileOf(to).uri })
}
