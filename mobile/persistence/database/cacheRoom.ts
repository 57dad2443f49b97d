import type { Database } from "../../platform/storage/databases/databaseInTurns"
import type { ClientCacheKind } from "./clientCacheKind"

// How much room the client's cache takes on the phone.

// In a single step, a full phone would need as much room again as there is to clear, and could clear nothing.
const BYTES_AT_ONCE = 1_000_000
const PAGES_AT_ONCE = 1000

interface Pages {
  readonly all: number
  readonly empty: number
}

const shrinkFile = async (database: Database): Promise<void> => {
  const count = async () =>
    (await database.get<Pages>(
      "SELECT page_count AS 'all', freelist_count AS empty FROM pragma_page_count, pragma_freelist_count"
    )) ?? { all: 0, empty: 0 }
  let pages = await count()
  for (let before = Infinity; pages.empty > 0 && pages.empty < before; pages = await count()) {
    before = pages.empty
    await database.exec(`PRAGMA incremental_vacuum(${PAGES_AT_ONCE})`)
  }
  // A file of an earlier version does not shrink step by step. VACUUM writes it anew, in memory first, so it must be small.
  if (pages.empty > 0 && pages.all - pages.empty < PAGES_AT_ONCE) {
    await database.exec("PRAGMA auto_vacuum = INCREMENTAL; VACUUM")
  }
  // Until this is done, the file itself keeps its old size, and deleted texts can still be read in it.
  await database.exec("PRAGMA wal_checkpoint(TRUNCATE)")
}

/** Deletes the rows that fit the condition, and makes the file smaller by that. */
export const deleteCacheRows = async (
  database: Database,
  condition: string,
  ...values: ReadonlyArray<string | number>
): Promise<void> => {
  const deleteSome = async (bytes: number): Promise<number> => {
    const some = `
      SELECT id FROM (
        SELECT id, sum(bytes) OVER (ROWS UNBOUNDED PRECEDING) - bytes AS before
        FROM (SELECT rowid AS id, octet_length(payload) AS bytes FROM client_cache WHERE ${condition})
      ) WHERE before <= ${bytes}`
    const { changes } = await database.run(`DELETE FROM client_cache WHERE rowid IN (${some})`, ...values)
    // Lets the next step reuse the room that this one took in the log.
    await database.exec("PRAGMA wal_checkpoint")
    return changes
  }
  // If the disk is too full for a whole step, deleting a single row makes some room.
  while ((await deleteSome(BYTES_AT_ONCE).catch(() => deleteSome(0))) > 0);
  // If that fails, the empty pages are used again.
  await shrinkFile(database).catch(() => undefined)
}

/**
 * Records that may be deleted to save room: the computer sends them again when they are next looked at. Papers are not among
 * them, because the lawyer counts on having them without a network.
 */
const LOOKED_AT: ReadonlyArray<ClientCacheKind> = ["thread", "case-folder", "project-favicon", "vcs-refs"]

/** Room for a thousand conversations and more. Without a limit, a lawyer's year would fill the phone. */
export const MOST_LOOKED_AT_BYTES = 200_000_000

/** Fast, because it reads no payload: the index has the times, and the head of each row has the length. */
const SIZES = `SELECT rowid AS id, updated_at, octet_length(payload) AS bytes
  FROM client_cache INDEXED BY client_cache_environment_updated
  WHERE environment_id > '' AND kind IN (${LOOKED_AT.map((kind) => `'${kind}'`).join(", ")})`

/** Deletes what was looked at longest ago, until the rest fits into `mostBytes`. */
export const trimCache = (database: Database, mostBytes: number): Promise<void> =>
  deleteCacheRows(
    database,
    `rowid IN (
       SELECT id FROM (SELECT id, sum(bytes) OVER (ORDER BY updated_at DESC, id DESC) AS sum FROM (${SIZES}))
       WHERE sum > ?
     )`,
    mostBytes
  )

/** Noting a use writes the whole row again, so once a day is enough. */
const NOTED_AFTER_MS = 86_400_000

/** Whether reading this row is to be noted as a use, so that `trimCache` keeps it longer. */
export const isUseToBeNoted = (kind: ClientCacheKind, updatedAt: number, now: number): boolean =>
  LOOKED_AT.includes(kind) && now - updatedAt > NOTED_AFTER_MS
