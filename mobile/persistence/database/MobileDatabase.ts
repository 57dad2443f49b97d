import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Clock from "effect/Clock"
import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { openClientDatabase } from "../../platform/storage/databases/clientDatabase"
import type { OpenDatabase } from "../../platform/storage/databases/database"
import type { Database, Sql } from "../../platform/storage/databases/databaseInTurns"
import type { CacheEntry, CacheRow } from "./cacheEntry"
import { deleteCacheRows, isUseToBeNoted, MOST_LOOKED_AT_BYTES, trimCache } from "./cacheRoom"
import { ClientCacheKind, PAPER_KINDS } from "./clientCacheKind"
import type { Rung } from "./databaseLadder"
import { type CacheRecord, moveLegacyCacheFiles } from "./legacyCacheFiles"
import { openMending } from "./openMending"

const MobileDatabaseOperation = Schema.Literals([
  "open",
  "migrate",
  "load-cache",
  "list-cache",
  "save-cache",
  "remove-cache",
  "clear-cache-kind",
  "clear-environment-cache",
  "clear-all-caches",
  "inspect-caches",
  "load-preferences",
  "save-preferences"
])
type MobileDatabaseOperation = typeof MobileDatabaseOperation.Type

export class MobileDatabaseError extends Schema.TaggedError<MobileDatabaseError>()("MobileDatabaseError", {
  operation: MobileDatabaseOperation,
  cause: Schema.Defect()
}) {
  override get message() {
    return `Mobile database operation failed: ${this.operation}.`
  }
}

const CacheSummary = Schema.Struct({
  environmentId: Schema.String,
  kind: ClientCacheKind,
  recordCount: Schema.Int,
  payloadBytes: Schema.Int
})
type CacheSummary = typeof CacheSummary.Type

interface DescribedRow {
  readonly cacheKey: string
  readonly payloadBytes: number
  /** When the row was saved or, if `trimCache` may delete it, last read. In milliseconds since the epoch. */
  readonly updatedAt: number
}

interface CacheChange {
  /** Key of a row that must still be there, or nothing is changed. If undefined, all rows of the kind are deleted first. */
  readonly basis: string | undefined
  readonly removed: ReadonlyArray<string>
  readonly saved: ReadonlyArray<CacheRow>
}

interface StoredPreferences {
  readonly payload: string
  readonly updatedAt: number
}

type Result<A> = Effect.Effect<A, MobileDatabaseError>

/**
 * Copies of what computers hold, to show at once after a restart, and the user's preferences. If the file cannot be
 * opened, every operation fails with the reason until it can be, and the app works without it.
 */
export class MobileDatabase extends Context.Service<
  MobileDatabase,
  {
    readonly loadCache: (
      environmentId: string,
      kind: ClientCacheKind,
      cacheKey: string
    ) => Result<Option.Option<string>>
    /** All records whose keys begin and end like this, as one JSON array: thousands are read as fast as one. */
    readonly loadCacheList: (
      environmentId: string,
      kind: ClientCacheKind,
      keyPrefix: string,
      keySuffix?: string
    ) => Result<string>
    /** Keys, sizes and times of the rows of a kind, without reading their payloads. */
    readonly describeCache: (
      environmentId: string,
      kind: ClientCacheKind,
      keyPrefix?: string
    ) => Result<ReadonlyArray<DescribedRow>>
    /** The records of this kind from all computers, least recently saved first. */
    readonly listCache: (kind: ClientCacheKind) => Result<ReadonlyArray<string>>
    readonly saveCache: (
      environmentId: string,
      kind: ClientCacheKind,
      cacheKey: string,
      schemaVersion: number,
      payload: string
    ) => Result<void>
    /** Saves many rows in hardly more time than one. */
    readonly saveCaches: (environmentId: string, entries: ReadonlyArray<CacheEntry>) => Result<void>
    /** Changes many rows of one kind in one step, and says whether it did. */
    readonly changeCacheKind: (
      environmentId: string,
      kind: ClientCacheKind,
      schemaVersion: number,
      change: CacheChange
    ) => Result<boolean>
    readonly removeCache: (environmentId: string, kind: ClientCacheKind, cacheKey: string) => Result<void>
    /** Removes the row only if it still holds what was read: a newer record saved meanwhile stays. */
    readonly removeCachePayload: (
      environmentId: string,
      kind: ClientCacheKind,
      cacheKey: string,
      payload: string
    ) => Result<void>
    /** Removes all that is cached of a case except its papers. `names` are its id and folder, which the keys of its rows hold. */
    readonly removeCachesNaming: (environmentId: string, names: ReadonlyArray<string>) => Result<void>
    readonly clearCacheKind: (environmentId: string, kind: ClientCacheKind) => Result<void>
    /** Clears the cache of one computer or, without an id, of all. */
    readonly clearCacheKinds: (kinds: ReadonlyArray<ClientCacheKind>, environmentId?: string) => Result<void>
    readonly clearEnvironmentCache: (environmentId: string) => Result<void>
    /** Clears the cache of all computers. The preferences stay. */
    readonly clearAllCaches: Result<void>
    readonly inspectCaches: Result<ReadonlyArray<CacheSummary>>
    readonly loadPreferencesJson: Result<Option.Option<StoredPreferences>>
    readonly savePreferencesJson: (payload: string, updatedAt: number) => Result<void>
  }
>()("mobile/persistence/MobileDatabase") {}

/** Bringing a large file up to date is much work, and fails again while the disk is full. */
const TRIED_AGAIN_AFTER = { open: "5 seconds", migrate: "5 minutes" } as const

/** How long after the start the cache is trimmed. Sooner, the first screens would have to wait for the database. */
const TRIMMED_AFTER = "15 seconds"

const DATABASE_NAME = "veskora-client.db"

/** The tables that the first rung makes. Phones have them by now, so any later change is a rung of its own: see `RUNGS`. */
const TABLES = `
CREATE TABLE IF NOT EXISTS client_cache (
  environment_id TEXT NOT NULL,
  kind TEXT NOT NULL,
  cache_key TEXT NOT NULL,
  schema_version INTEGER NOT NULL,
  payload TEXT NOT NULL,
  updated_at INTEGER NOT NULL,
  PRIMARY KEY (environment_id, kind, cache_key)
);
CREATE INDEX IF NOT EXISTS client_cache_environment_updated ON client_cache (environment_id, updated_at DESC);
CREATE TABLE IF NOT EXISTS client_preferences (
  singleton INTEGER PRIMARY KEY NOT NULL CHECK (singleton = 1),
  payload TEXT NOT NULL,
  updated_at INTEGER NOT NULL
);`

const INSERT_CACHE =
  "INSERT INTO client_cache (environment_id, kind, cache_key, schema_version, payload, updated_at) VALUES (?, ?, ?, ?, ?, ?)"

const REPLACE = `ON CONFLICT (environment_id, kind, cache_key) DO UPDATE SET
  schema_version = excluded.schema_version, payload = excluded.payload, updated_at = excluded.updated_at`

const THIS_KIND = "WHERE environment_id = ? AND kind = ?"
const OF_KIND = `FROM client_cache ${THIS_KIND}`

/** So many rows go into one statement: each statement is a way to the database's own thread and back. */
const ROWS_AT_ONCE = 100

const insertRows = async (
  sql: Sql,
  environmentId: string,
  entries: ReadonlyArray<CacheEntry>,
  now: number
): Promise<void> => {
  for (let first = 0; first < entries.length; first += ROWS_AT_ONCE) {
    const rows = entries.slice(first, first + ROWS_AT_ONCE)
    await sql.run(
      `${INSERT_CACHE}${", (?, ?, ?, ?, ?, ?)".repeat(rows.length - 1)} ${REPLACE}`,
      ...rows.flatMap((row) => [environmentId, row.kind, row.cacheKey, row.schemaVersion, row.payload, now])
    )
  }
}

const attempt = <A>(operation: MobileDatabaseOperation, run: () => Promise<A>) =>
  Effect.tryPromise({ try: run, catch: (cause) => new MobileDatabaseError({ operation, cause }) })

const closed = (database: Database) => Effect.ignore(attempt("open", () => database.close()))

const firstTables: Rung = async (sql) => {
  await sql.exec(TABLES)
  // This rung runs again if some old files could not be moved. Then the table may have been made by an older version.
  await roomForRows(sql)
  const insert = async (record: CacheRecord) => {
    const { cacheKey, environmentId, kind, payload, schemaVersion } = record
    const row = [environmentId, kind, cacheKey, schemaVersion, payload, Date.now()] as const
    await sql.run(`${INSERT_CACHE} ON CONFLICT DO NOTHING`, ...row)
  }
  return (await moveLegacyCacheFiles(insert)) ? undefined : "again"
}

/**
 * Older versions made the table WITHOUT ROWID. There, SQLite starts a new page for whatever exceeds one kilobyte in a row.
 * Conversations are of that size: a list took up to five times its room, and as much longer to write.
 */
const roomForRows: Rung = async (sql) => {
  const table = await sql.get<{ readonly wr: number }>("SELECT wr FROM pragma_table_list('client_cache')")
  if (table?.wr !== 1) return
  await sql.exec(`
ALTER TABLE client_cache RENAME TO narrow_cache;
CREATE TABLE client_cache (
  environment_id TEXT NOT NULL,
  kind TEXT NOT NULL,
  cache_key TEXT NOT NULL,
  schema_version INTEGER NOT NULL,
  payload TEXT NOT NULL,
  updated_at INTEGER NOT NULL,
  PRIMARY KEY (environment_id, kind, cache_key)
);
INSERT INTO client_cache SELECT * FROM narrow_cache;
DROP TABLE narrow_cache;
CREATE INDEX client_cache_environment_updated ON client_cache (environment_id, updated_at DESC);`)
}

const RUNGS = [firstTables, roomForRows]

const openPrepared = (open: OpenDatabase) =>
  Effect.suspend(() => {
    let operation: MobileDatabaseOperation = "open"
    const openFile: OpenDatabase = async (name) => {
      const database = await open(name)
      operation = "migrate"
      return database
    }
    return Effect.tryPromise({
      try: () => openMending(DATABASE_NAME, RUNGS, { open: openFile }),
      catch: (cause) => new MobileDatabaseError({ operation, cause })
    })
  })

const decodeSummaries = Schema.decodeUnknownPromise(Schema.Array(CacheSummary))

export const make = Effect.fnUntraced(function* (
  open: OpenDatabase,
  mostLookedAtBytes = MOST_LOOKED_AT_BYTES
) {
  let opened = yield* Effect.result(openPrepared(open))
  yield* Effect.addFinalizer(() => (opened._tag === "Success" ? closed(opened.success) : Effect.void))
  if (opened._tag === "Failure") {
    yield* logWarningOf()("[mobile-database] could not be opened")(opened.failure)
    yield* Effect.forkScoped(
      Effect.gen(function* () {
        while (opened._tag === "Failure") {
          const { operation } = opened.failure
          yield* Effect.sleep(TRIED_AGAIN_AFTER[operation === "open" ? "open" : "migrate"])
          opened = yield* Effect.result(openPrepared(open))
        }
      })
    )
  }

  yield* Effect.sleep(TRIMMED_AFTER).pipe(
    Effect.andThen(Effect.suspend(() => Effect.fromResult(opened))),
    Effect.flatMap((database) => attempt("clear-cache-kind", () => trimCache(database, mostLookedAtBytes))),
    Effect.ignore,
    Effect.forkScoped
  )

  const run = <A>(operation: MobileDatabaseOperation, use: (database: Database) => Promise<A>): Result<A> =>
    Effect.suspend(() => Effect.fromResult(opened)).pipe(
      Effect.flatMap((database) => attempt(operation, () => use(database)))
    )
  const change = (
    operation: MobileDatabaseOperation,
    sql: string,
    ...values: ReadonlyArray<string | number>
  ) => Effect.asVoid(run(operation, (database) => database.run(sql, ...values)))

  return MobileDatabase.of({
    loadCache: Effect.fn("MobileDatabase.loadCache")(function* (...key) {
      const now = yield* Clock.currentTimeMillis
      return yield* run("load-cache", async (database) => {
        const row = await database.get<{ payload: string; updatedAt: number }>(
          `SELECT payload, updated_at AS updatedAt ${OF_KIND} AND cache_key = ?`,
          ...key
        )
        if (row === null) return Option.none()
        if (isUseToBeNoted(key[1], row.updatedAt, now)) {
          // This is not awaited: the record is shown even if a full disk keeps the use from being noted.
          database
            .run(`UPDATE client_cache SET updated_at = ? ${THIS_KIND} AND cache_key = ?`, now, ...key)
            .catch(() => undefined)
        }
        return Option.some(row.payload)
      })
    }),
    loadCacheList: Effect.fn("MobileDatabase.loadCacheList")(
      (environmentId, kind, keyPrefix, keySuffix = "") =>
        run("load-cache", async (database) => {
          const row = await database.get<{ payloads: string | null }>(
            `SELECT group_concat(payload) AS payloads ${OF_KIND}
             AND cache_key BETWEEN ? AND ? || char(0x10FFFF) AND substr(cache_key, length(cache_key) + 1 - length(?)) = ?`,
            environmentId,
            kind,
            keyPrefix,
            keyPrefix,
            keySuffix,
            keySuffix
          )
          return `[${row?.payloads ?? ""}]`
        })
    ),
    describeCache: Effect.fn("MobileDatabase.describeCache")((environmentId, kind, keyPrefix = "") =>
      run("list-cache", (database) =>
        database.all<DescribedRow>(
          `SELECT cache_key AS cacheKey, octet_length(payload) AS payloadBytes, updated_at AS updatedAt ${OF_KIND}
           AND cache_key BETWEEN ? AND ? || char(0x10FFFF)`,
          environmentId,
          kind,
          keyPrefix,
          keyPrefix
        )
      )
    ),
    listCache: Effect.fn("MobileDatabase.listCache")((kind) =>
      run("list-cache", async (database) => {
        const rows = await database.all<{ payload: string }>(
          "SELECT payload FROM client_cache WHERE kind = ? ORDER BY updated_at ASC",
          kind
        )
        return rows.map(({ payload }) => payload)
      })
    ),
    saveCache: Effect.fn("MobileDatabase.saveCache")(function* (...row) {
      yield* change("save-cache", `${INSERT_CACHE} ${REPLACE}`, ...row, yield* Clock.currentTimeMillis)
    }),
    saveCaches: Effect.fn("MobileDatabase.saveCaches")(function* (environmentId, entries) {
      const now = yield* Clock.currentTimeMillis
      yield* run("save-cache", (database) => insertRows(database, environmentId, entries, now))
    }),
    changeCacheKind: Effect.fn("MobileDatabase.changeCacheKind")(function* (
      environmentId,
      kind,
      schemaVersion,
      { basis, removed, saved }
    ) {
      const now = yield* Clock.currentTimeMillis
      const ofKind = [environmentId, kind] as const
      return yield* run("save-cache", (database) =>
        database.transaction(async (sql) => {
          if (basis === undefined) await sql.run(`DELETE ${OF_KIND}`, ...ofKind)
          else if ((await sql.get(`SELECT 1 ${OF_KIND} AND cache_key = ?`, ...ofKind, basis)) === null)
            return false
          for (const cacheKey of removed) {
            await sql.run(`DELETE ${OF_KIND} AND cache_key = ?`, ...ofKind, cacheKey)
          }
          const entries = saved.map((row) => ({ ...row, kind, schemaVersion }))
          await insertRows(sql, environmentId, entries, now)
          return true
        })
      )
    }),
    removeCache: Effect.fn("MobileDatabase.removeCache")((...key) =>
      change("remove-cache", `DELETE ${OF_KIND} AND cache_key = ?`, ...key)
    ),
    removeCachePayload: Effect.fn("MobileDatabase.removeCachePayload")((...row) =>
      change("remove-cache", `DELETE ${OF_KIND} AND cache_key = ? AND payload = ?`, ...row)
    ),
    removeCachesNaming: Effect.fn("MobileDatabase.removeCachesNaming")((environmentId, names) =>
      change(
        "remove-cache",
        `DELETE FROM client_cache WHERE environment_id = ? AND kind NOT IN (${PAPER_KINDS.map((kind) => `'${kind}'`).join(", ")})
         AND EXISTS (SELECT 1 FROM json_each(?) WHERE cache_key = value OR instr(cache_key, json_quote(value)) > 0)`,
        environmentId,
        JSON.stringify(names)
      )
    ),
    clearCacheKind: Effect.fn("MobileDatabase.clearCacheKind")((environmentId, kind) =>
      change("clear-cache-kind", `DELETE ${OF_KIND}`, environmentId, kind)
    ),
    clearCacheKinds: Effect.fn("MobileDatabase.clearCacheKinds")((kinds, environmentId) => {
      const ofKinds = `kind IN (${kinds.map(() => "?").join(", ")})`
      return run("clear-cache-kind", (database) =>
        environmentId === undefined
          ? deleteCacheRows(database, ofKinds, ...kinds)
          : deleteCacheRows(database, `${ofKinds} AND environment_id = ?`, ...kinds, environmentId)
      )
    }),
    clearEnvironmentCache: Effect.fn("MobileDatabase.clearEnvironmentCache")((environmentId) =>
      run("clear-environment-cache", (database) =>
        deleteCacheRows(database, "environment_id = ?", environmentId)
      )
    ),
    clearAllCaches: run("clear-all-caches", (database) => deleteCacheRows(database, "true")),
    inspectCaches: run("inspect-caches", async (database) =>
      decodeSummaries(
        await database.all(
          `SELECT environment_id AS environmentId, kind, COUNT(*) AS recordCount,
             COALESCE(SUM(OCTET_LENGTH(payload)), 0) AS payloadBytes
           FROM client_cache GROUP BY environment_id, kind ORDER BY environment_id, kind`
        )
      )
    ),
    loadPreferencesJson: run("load-preferences", async (database) =>
      Option.fromNullOr(
        await database.get<StoredPreferences>(
          "SELECT payload, updated_at AS updatedAt FROM client_preferences WHERE singleton = 1"
        )
      )
    ),
    savePreferencesJson: Effect.fn("MobileDatabase.savePreferencesJson")((payload, updatedAt) =>
      change(
        "save-preferences",
        `INSERT INTO client_preferences (singleton, payload, updated_at) VALUES (1, ?, ?)
         ON CONFLICT (singleton) DO UPDATE SET payload = excluded.payload, updated_at = excluded.updated_at`,
        payload,
        updatedAt
      )
    )
  })
})

export const layer = Layer.effect(MobileDatabase, make(openClientDatabase))
