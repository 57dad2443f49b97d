import { backupDatabaseAsync, deleteDatabaseAsync, openDatabaseAsync } from "expo-sqlite"

/** Puts a database in the place of another, which may be damaged. Neither is open. */
export type ReplaceDatabase = (name: string, by: string) => Promise<void>

export const replaceDatabase: ReplaceDatabase = async (name, by) => {
  const source = await openDatabaseAsync(by)
  const copy = async () => {
    const target = await openDatabaseAsync(name)
    try {
      await backupDatabaseAsync({ sourceDatabase: source, destDatabase: target })
    } finally {
      await target.closeAsync()
    }
  }
  try {
    // Copies all of it or nothing, whenever the app ends. It fails only if the target's file does not begin like a database.
    await copy().catch(async () => {
      await deleteDatabaseAsync(name)
      await copy()
    })
  } finally {
    await source.closeAsync()
  }
  await deleteDatabaseAsync(by)
}
