import { makeTurns } from "@quarnix/shared/turns"
import type { OpenDatabase } from "./database"
import { openExpoDatabase } from "./expoDatabaseEngine"
import { databaseInTurns } from "./databaseInTurns"

/** Only one window at a time can open the databases. It holds this lock until it is closed. */
const LOCK = "veskora-databases"

/**
 * How long to wait for the lock. A window that has had it was reloaded, and its old page takes a moment to release it.
 * In any other, or once that was in vain, another window is open, and a short look is enough.
 */
const PATIENCE_MS = { reloaded: 3000, other: 500 }

let taking: Promise<void> | undefined

const takeFiles = (): Promise<void> =>
  new Promise((resolve, reject) => {
    const untilClosed = () => {
      // Lives as long as the window, through its reloads.
      sessionStorage.setItem(LOCK, "had")
      resolve()
      return new Promise<never>(() => {})
    }
    const patience = sessionStorage.getItem(LOCK) === null ? PATIENCE_MS.other : PATIENCE_MS.reloaded
    navigator.locks.request(LOCK, { signal: AbortSignal.timeout(patience) }, untilClosed).catch(() => {
      sessionStorage.removeItem(LOCK)
      taking = undefined
      reject(new Error("梧岚已在另一个窗口打开，对话只能在一个窗口里用。请关闭那个窗口后再试。"))
    })
  })

/** The files are released a little later than the lock, so opening them is tried again after these waits. */
const WAITS_MS = [50, 100, 200, 400, 800, 1600]

const open: OpenDatabase = async (name) => {
  await (taking ??= takeFiles())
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
