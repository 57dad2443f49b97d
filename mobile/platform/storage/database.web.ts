import type { OpenDatabase } from "./database"
import { openExpoDatabase } from "./expoDatabaseEngine"
import { turnedDatabase } from "./turnedDatabase"
import { makeTurns } from "@quarnix/shared/turns"

/**
 * Only one page at a time can hold the files, and after a reload the browser takes a moment to take them from
 * the page before. Waits in milliseconds; when they are used up, another window is open.
 */
const WAITS_MS = [50, 100, 200, 400, 800, 1600]

const open: OpenDatabase = async (name) => {
  for (const wait of WAITS_MS) {
    try {
      return turnedDatabase(await openExpoDatabase(name))
    } catch {
      await new Promise((resolve) => setTimeout(resolve, wait))
    }
  }
  return turnedDatabase(await openExpoDatabase(name))
}

// Two files that are opened at the same moment get one and the same connection from the browser's engine, and
// what is meant for one is then written into the other.
const inTurn = makeTurns()

export const openDatabase: OpenDatabase = (name) => inTurn(() => open(name))
