import {
  ConnectionPersistenceError,
  type ConnectionPersistenceOperation,
  EnvironmentCacheStore
} from "@quarnix/client-runtime/platform/persistence"
import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import {
  OrchestrationShellSnapshot,
  OrchestrationThreadDetailSnapshot
} from "@quarnix/contracts/orchestration/orchestrationReadModel"
import { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import { VcsListRefsResult } from "@quarnix/contracts/sourceControl/gitOperations"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { loadCachedRecord, readCachedRecord } from "./cachedRecord"
import type { ClientCacheKind } from "./clientCacheKind"
import { MobileDatabase } from "./MobileDatabase"
import { AS_OF, listOfRows, PROJECT, shellChanges, ShellRows, THREAD } from "./shellRows"
import { saveUnlistedCases, unlisted } from "./unlistedCases"

/** A record together with its computer's id, so that it is never taken for another computer's. */
const envelope = <const Version extends number, Fields extends Schema.Struct.Fields>(
  schemaVersion: Version,
  fields: Fields
) =>
  Schema.fromJsonString(
    Schema.toCodecJson(
      Schema.Struct({ schemaVersion: Schema.Literal(schemaVersion), environmentId: Schema.String, ...fields })
    )
  )

const SHELL_VERSION = 2
const THREAD_VERSION = 3
const SERVER_CONFIG_VERSION = 1
const VCS_REFS_VERSION = 1

/** Older versions stored the whole list in one row. */
const WholeShellEnvelope = envelope(1, { snapshot: OrchestrationShellSnapshot })
const ThreadEnvelope = envelope(THREAD_VERSION, {
  threadId: Schema.String,
  snapshot: OrchestrationThreadDetailSnapshot
})
const ServerConfigEnvelope = envelope(SERVER_CONFIG_VERSION, { config: ServerConfig })
const VcsRefsEnvelope = envelope(VCS_REFS_VERSION, { cwd: Schema.String, refs: VcsListRefsResult })

const failing = (operation: ConnectionPersistenceOperation) =>
  Effect.mapError(
    (error: { readonly _tag: string; readonly message: string }) =>
      new ConnectionPersistenceError({
        operation,
        // The message of a schema error quotes the record, so only the error's name is passed on.
        message: `Could not ${operation.replaceAll("-", " ")}: ${error._tag === "SchemaError" ? error._tag : error.message}`
      })
  )

const isOf = (environmentId: EnvironmentId) => (record: { readonly environmentId: string }) =>
  record.environmentId === environmentId

export const make = Effect.gen(function* () {
  const database = yield* MobileDatabase

  const load = <Record extends { readonly environmentId: string }>(
    schema: Schema.ConstraintCodec<Record, string>,
    operation: ConnectionPersistenceOperation,
    environmentId: EnvironmentId,
    kind: ClientCacheKind,
    cacheKey: string
  ): Effect.Effect<Option.Option<Record>, ConnectionPersistenceError> =>
    loadCachedRecord(schema, { environmentId, kind, cacheKey }).pipe(
      Effect.map(Option.filter(isOf(environmentId))),
      Effect.provideService(MobileDatabase, database),
      failing(operation)
    )

  const save = <Record>(
    schema: Schema.ConstraintCodec<Record, string>,
    operation: ConnectionPersistenceOperation,
    record: Record & { readonly environmentId: EnvironmentId; readonly schemaVersion: number },
    kind: ClientCacheKind,
    cacheKey: string
  ) =>
    Schema.encodeEffect(schema)(record).pipe(
      Effect.flatMap((payload) =>
        database.saveCache(record.environmentId, kind, cacheKey, record.schemaVersion, payload)
      ),
      failing(operation)
    )

  /** Removes a conversation, and what the computer recorded about its cards. */
  const forgetThread = (environmentId: EnvironmentId, threadId: ThreadId) =>
    Effect.andThen(
      database.removeCache(environmentId, "thread", threadId),
      database.removeCache(environmentId, "block-marks", threadId)
    )

  return EnvironmentCacheStore.of({
    loadShell: Effect.fn("MobileEnvironmentCache.loadShell")(
      function* (environmentId) {
        const place = { environmentId, kind: "shell" } as const
        const asOf = Option.getOrUndefined(yield* database.loadCache(environmentId, "shell", AS_OF))
        if (asOf === undefined) {
          const whole = yield* loadCachedRecord(WholeShellEnvelope, { ...place, cacheKey: "snapshot" })
          return Option.map(Option.filter(whole, isOf(environmentId)), ({ snapshot }) => snapshot)
        }
        const projects = yield* database.loadCacheList(environmentId, "shell", PROJECT)
        const threads = yield* database.loadCacheList(environmentId, "shell", THREAD)
        const text = `{"asOf":${asOf},"projects":${projects},"threads":${threads}}`
        return Option.map(
          yield* readCachedRecord(ShellRows, { ...place, cacheKey: AS_OF }, asOf, text),
          listOfRows
        )
      },
      Effect.provideService(MobileDatabase, database),
      failing("load-shell")
    ),
    saveShell: Effect.fn("MobileEnvironmentCache.saveShell")(
      function* (environmentId, snapshot, written) {
        const write = Effect.fnUntraced(function* (before: OrchestrationShellSnapshot | undefined) {
          const { goneProjects, goneThreads, removed, saved } = shellChanges(before, snapshot)
          // These cases are noted before the list is replaced, because no later list names them again. `clearDeletedCases` needs
          // them.
          if (before !== undefined && goneProjects.length > 0) {
            // A computer that counts from further back was restored or has begun anew. It does not say that it has deleted them.
            const hasGoneBack = snapshot.snapshotSequence < before.snapshotSequence
            const listedAt = hasGoneBack ? Number.MAX_SAFE_INTEGER : before.snapshotSequence
            const left = goneProjects.map((project) => unlisted(project, listedAt))
            yield* saveUnlistedCases(environmentId, left)
          }
          const change = { basis: before && AS_OF, removed, saved }
          const isWritten = yield* database.changeCacheKind(environmentId, "shell", SHELL_VERSION, change)
          // What was deleted on the computer must not stay on the phone. A deletion raises the sequence: if that is as before, the
          // computer has just started, and will list these conversations again.
          if (before !== undefined && snapshot.snapshotSequence > before.snapshotSequence) {
            for (const { id } of goneThreads) yield* forgetThread(environmentId, id)
          }
          return isWritten
        })
        const isWritten = written !== undefined && (yield* write(written))
        // The rows of `written` are gone if the user has cleared the caches since. Then the whole list is written.
        if (!isWritten) yield* write(undefined)
      },
      Effect.provideService(MobileDatabase, database),
      failing("save-shell")
    ),
    loadThread: Effect.fn("MobileEnvironmentCache.loadThread")((environmentId, threadId) =>
      load(ThreadEnvelope, "load-thread", environmentId, "thread", threadId).pipe(
        Effect.map(Option.filter((record) => record.threadId === threadId)),
        Effect.map(Option.map(({ snapshot }) => snapshot))
      )
    ),
    saveThread: Effect.fn("MobileEnvironmentCache.saveThread")((environmentId, snapshot) => {
      const threadId = snapshot.thread.id
      // A conversation is written every few seconds while an agent works, so it is not checked by its schema until it is read.
      const payload = JSON.stringify({ schemaVersion: THREAD_VERSION, environmentId, threadId, snapshot })
      return database
        .saveCache(environmentId, "thread", threadId, THREAD_VERSION, payload)
        .pipe(failing("save-thread"))
    }),
    removeThread: Effect.fn("MobileEnvironmentCache.removeThread")((environmentId, threadId) =>
      forgetThread(environmentId, threadId).pipe(failing("remove-thread"))
    ),
    loadServerConfig: Effect.fn("MobileEnvironmentCache.loadServerConfig")((environmentId) =>
      load(ServerConfigEnvelope, "load-server-config", environmentId, "server-config", "config").pipe(
        Effect.map(Option.map(({ config }) => config))
      )
    ),
    saveServerConfig: Effect.fn("MobileEnvironmentCache.saveServerConfig")((environmentId, config) =>
      save(
        ServerConfigEnvelope,
        "save-server-config",
        { schemaVersion: SERVER_CONFIG_VERSION, environmentId, config },
        "server-config",
        "config"
      )
    ),
    loadVcsRefs: Effect.fn("MobileEnvironmentCache.loadVcsRefs")((environmentId, cwd) =>
      load(VcsRefsEnvelope, "load-vcs-refs", environmentId, "vcs-refs", cwd).pipe(
        Effect.map(Option.filter((record) => record.cwd === cwd)),
        Effect.map(Option.map(({ refs }) => refs))
      )
    ),
    saveVcsRefs: Effect.fn("MobileEnvironmentCache.saveVcsRefs")((environmentId, cwd, refs) =>
      save(
        VcsRefsEnvelope,
        "save-vcs-refs",
        { schemaVersion: VCS_REFS_VERSION, environmentId, cwd, refs },
        "vcs-refs",
        cwd
      )
    ),
    removeVcsRefs: Effect.fn("MobileEnvironmentCache.removeVcsRefs")((environmentId, cwd) =>
      database.removeCache(environmentId, "vcs-refs", cwd).pipe(failing("remove-vcs-refs"))
    ),
    clearVcsRefs: Effect.fn("MobileEnvironmentCache.clearVcsRefs")((environmentId) =>
      database.clearCacheKind(environmentId, "vcs-refs").pipe(failing("clear-vcs-refs"))
    ),
    clear: Effect.fn("MobileEnvironmentCache.clear")((environmentId) =>
      database.clearEnvironmentCache(environmentId).pipe(failing("clear-environment"))
    )
  })
}).pipe(Effect.withSpan("MobileEnvironmentCacheStore.make"))

export const layer = Layer.effect(EnvironmentCacheStore, make)
