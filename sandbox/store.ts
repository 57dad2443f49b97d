import * as path from "node:path"
import { DatabaseSync } from "node:sqlite"

/** Everything the sandbox remembers, in one file. Each service keeps to tables of its own. */
export type Store = DatabaseSync

/** A restart may overlap with the last moments of the process before it. */
const LOCK_WAIT_MS = 1000

class StoreInUseError extends Error {
  constructor(folder: string, options: ErrorOptions) {
    super(
      `Another sandbox is using ${folder}: choose another, as with "npm start -- --data <folder>".`,
      options
    )
  }
}

const isBusy = (error: unknown): boolean =>
  error instanceof Error && "errcode" in error && error.errcode === 5

/**
 * Opens the file in the data folder, for this process alone: two sandboxes that write one history
 * would each lose what the other said. What was written survives a kill.
 */
export const openStore = (folder: string): Store => {
  const store = new DatabaseSync(path.join(folder, "sandbox.sqlite"), { timeout: LOCK_WAIT_MS })
  try {
    store.exec(`
      PRAGMA locking_mode = EXCLUSIVE;
      PRAGMA journal_mode = WAL;
      PRAGMA synchronous = NORMAL;
      BEGIN EXCLUSIVE;
      CREATE TABLE IF NOT EXISTS layouts (service TEXT PRIMARY KEY, steps INTEGER NOT NULL) STRICT;
      COMMIT;
    `)
  } catch (error) {
    store.close()
    throw isBusy(error) ? new StoreInUseError(folder, { cause: error }) : error
  }
  return store
}

/** Throws while another sandbox uses the folder; a file that cannot be read is nobody's. */
export const refuseFolderInUse = (folder: string): void => {
  try {
    openStore(folder).close()
  } catch (error) {
    if (error instanceof StoreInUseError) throw error
  }
}

/** Runs `write` as one step: if it throws, nothing of it is kept. Inside another step it joins that one. */
export const atomically = <A>(store: Store, write: () => A): A => {
  if (store.isTransaction) return write()
  store.exec("BEGIN IMMEDIATE")
  try {
    const result = write()
    store.exec("COMMIT")
    return result
  } catch (error) {
    if (store.isTransaction) store.exec("ROLLBACK")
    throw error
  }
}

/**
 * Brings a service's tables up to date. Each step is SQL that ran once in every folder that already
 * has it: change the tables by adding a step at the end, never by editing one.
 */
export const layOutTables = (store: Store, service: string, steps: ReadonlyArray<string>): void =>
  atomically(store, () => {
    const done = store.prepare("SELECT steps FROM layouts WHERE service = ?").get(service)
    for (const step of steps.slice(Number(done?.steps ?? 0))) store.exec(step)
    store.prepare("INSERT OR REPLACE INTO layouts VALUES (?, ?)").run(service, steps.length)
  })
