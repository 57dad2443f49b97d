import { makeTurns } from "@quarnix/shared/turns"
import type { OpenDatabase } from "./database"
import { databaseInTurns } from "./databaseInTurns"
import { openExpoDatabase } from "./expoDatabaseEngine"

/** A page that has just been left releases the files a moment later, so opening them is tried again after these waits. */
const WAITS_MS = [50, 100, 200, 400, 800, 1600]

const open: OpenDatabase = async (name) => {
  for (const wait of WAITS_MS) {
    try {
      return databaseInTurns(await openExpoDatabase(name))
    } catch {
      await new Promise((resolve) => setTimeout(resolve, wait))
    }
  }
  return databaseInTurns(await openExpoDatabase(name))
}

/** The engine's folder. Each of its files begins with a header of this size, and an unused one holds nothing else. */
const DIRECTORY = "expo-sqlite"
const HEADER_BYTES = 4096

/** Enough for the database of another account, which restarts the app when it signs in, and for the journals. */
const SPARE_FILES = 4

/** The engine can only use files that were there when it started, and makes no more than six by itself. */
const makeRoomForNextStart = async (): Promise<void> => {
  const directory = await (await navigator.storage.getDirectory()).getDirectoryHandle(DIRECTORY)
  const sizes: Array<Promise<number>> = []
  for await (const entry of directory.values()) {
    if (entry.kind === "file") sizes.push(entry.getFile().then(({ size }) => size))
  }
  const spare = (await Promise.all(sizes)).filter((size) => size <= HEADER_BYTES).length
  for (let made = spare; made < SPARE_FILES; made++) {
    await directory.getFileHandle(crypto.randomUUID(), { create: true })
  }
}

// Two files that are opened at the same moment get one and the same connection from the browser's engine, and
// what is meant for one is then written into the other.
const inTurn = makeTurns()

export const openDatabase: OpenDatabase = async (name) => {
  const database = await inTurn(() => open(name))
  makeRoomForNextStart().catch(() => undefined)
  return database
}
