import { makeTurns } from "@quarnix/shared/turns"
import type { OpenDatabase } from "./database"
import { openExpoDatabase } from "./expoDatabaseEngine"
import { turnedDatabase } from "./turnedDatabase"

/** Only one window at a time can have the files. It holds this name until it is closed. */
const LOCK = "veskora-databases"

/** After a reload, the page before takes a moment to go. A window that waited in vain once asks only whether it is free now. */
const PATIENCE_MS = { first: 3000, later: 500 }
let patience = PATIENCE_MS.first

let taking: Promise<void> | undefined

const takeFiles = (): Promise<void> =>
  new Promise((resolve, reject) => {
    const untilClosed = () => {
      resolve()
      return new Promise<never>(() => {})
    }
    navigator.locks.request(LOCK, { signal: AbortSignal.timeout(patience) }, untilClosed).catch(() => {
      patience = PATIENCE_MS.later
      taking = undefined
      reject(new Error("梧岚已在另一个窗口打开，对话只能在一个窗口里用。请关闭那个窗口后再试。"))
    })
  })

/** The files are free a little later than their name. */
const WAITS_MS = [50, 100, 200, 400, 800, 1600]

const open: OpenDatabase = async (name) => {
  await (taking ??= takeFiles())
  for (const wait of WAITS_MS) {
    try {
      return turnedDatabase(await openExpoDatabase(name))
    } catch {
      await new Promise((resolve) => setTimeout(resolve, wait))
    }
  }
  return turnedDatabase(await openExpoDatabase(name))
}

/** Where the engine keeps its files, and what it notes at the beginning of each. Nothing follows that in a free one. */
const DIRECTORY = "expo-sqlite"
const HEADER_BYTES = 4096

/** For another lawyer's database, and the journals of changes. The app begins anew when another one signs in. */
const SPARE_FILES = 4

/**
 * The engine has a place only for as many databases as there were files when it started, and by itself never makes more
 * than the first six.
 */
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
