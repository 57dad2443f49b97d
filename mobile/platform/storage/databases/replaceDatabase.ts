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
    // All of it or nothing, whenever the app ends. Only a file that begins with something else refuses that.
    await copy().catch(async () => {
      await deleteDatabaseAsync(name)
      await copy()
    })
  } finally {
    await source.closeAsync()
  }
  await deleteDatabaseAsync(by)
}
