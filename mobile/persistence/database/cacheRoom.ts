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
  // A file of an earlier version cannot be cut. It is written anew, in memory first, so there must not be much of it.
  if (pages.empty > 0 && pages.all - pages.empty < PAGES_AT_ONCE) {
    await database.exec("PRAGMA auto_vacuum = INCREMENTAL; VACUUM")
  }
  // Until then only the log beside the file knows that it is smaller, and what was deleted can still be read there.
  await database.exec("PRAGMA wal_checkpoint(TRUNCATE)")
}

/** Deletes what fits the condition, and makes the file smaller by that. */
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
    // What the next step writes takes the room of this one.
    await database.exec("PRAGMA wal_checkpoint")
    return changes
  }
  // Where there is room for hardly anything, one row after the other makes some.
  while ((await deleteSome(BYTES_AT_ONCE).catch(() => deleteSome(0))) > 0);
  // If that fails, the empty pages are used again.
  await shrinkFile(database).catch(() => undefined)
}

/**
 * What was looked at, and comes again from its computer when it is looked at once more. A paper that was read is not among
 * it: the lawyer counts on having it where there is no network.
 */
const LOOKED_AT: ReadonlyArray<ClientCacheKind> = ["thread", "case-folder", "project-favicon", "vcs-refs"]

/** A thousand conversations and more. Without an end, a lawyer's year would fill the phone. */
export const MOST_LOOKED_AT_BYTES = 200_000_000

/** Their texts are not read for that: the index has the times, and each row says how long it is. */
const SIZES = `SELECT rowid AS id, updated_at, octet_length(payload) AS bytes
  FROM client_cache INDEXED BY client_cache_environment_updated
  WHERE environment_id > '' AND kind IN (${LOOKED_AT.map((kind) => `'${kind}'`).join(", ")})`

/** Of what was looked at, the latest stays. */
export const trimCache = (database: Database, mostBytes: number): Promise<void> =>
  deleteCacheRows(
    database,
    `rowid IN (
       SELECT id FROM (SELECT id, sum(bytes) OVER (ORDER BY updated_at DESC, id DESC) AS sum FROM (${SIZES}))
       WHERE sum > ?
     )`,
    mostBytes
  )

/** Rows are written anew for that, so once a day is enough. */
const NOTED_AFTER_MS = 86_400_000

/** What is only read counts as looked at too. */
export const isUseToBeNoted = (kind: ClientCacheKind, updatedAt: number, now: number): boolean =>
  LOOKED_AT.includes(kind) && now - updatedAt > NOTED_AFTER_MS
