import type { OpenDatabase } from "./database"
import { openExpoDatabase } from "./expoDatabaseEngine"
import { turnedDatabase } from "./turnedDatabase"

/**
 * Only one page at a time can hold the files, and after a reload the browser takes a moment to take them from
 * the page before. Waits in milliseconds; when they are used up, another window is open.
 */
const WAITS_MS = [50, 100, 200, 400, 800, 1600]

export const openDatabase: OpenDatabase = async (name) => {
  for (const wait of WAITS_MS) {
    try {
      return turnedDatabase(await openExpoDatabase(name))
    } catch {
      await new Promise((resolve) => setTimeout(resolve, wait))
    }
  }
  return turnedDatabase(await openExpoDatabase(name))
}
