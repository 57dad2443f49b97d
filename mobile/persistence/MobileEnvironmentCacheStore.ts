import {
  ConnectionPersistenceError,
  type ConnectionPersistenceOperation,
  EnvironmentCacheStore
} from "@quarnix/client-runtime/platform/persistence"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import {
  OrchestrationShellSnapshot,
  OrchestrationThreadDetailSnapshot
} from "@quarnix/contracts/orchestration/orchestrationReadModel"
import { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import { VcsListRefsResult } from "@quarnix/contracts/sourceControl/gitOperations"
import { safeErrorLogAttributes } from "@quarnix/shared/safeErrorLogAttributes"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import type { ClientCacheKind } from "./clientCacheKind"
import { MobileDatabase } from "./MobileDatabase"

/** A record with what it is a record of, so that a row never speaks for another computer. */
const envelope = <const Version extends number, Fields extends Schema.Struct.Fields>(
  schemaVersion: Version,
  fields: Fields
) =>
  Schema.fromJsonString(
    Schema.toCodecJson(
      Schema.Struct({ schemaVersion: Schema.Literal(schemaVersion), environmentId: Schema.String, ...fields })
    )
  )

const SHELL_VERSION = 1
const THREAD_VERSION = 3
const SERVER_CONFIG_VERSION = 1
const VCS_REFS_VERSION = 1

const ShellEnvelope = envelope(SHELL_VERSION, { snapshot: OrchestrationShellSnapshot })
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
        // What a decoder says quotes the record.
        message: `Could not ${operation.replaceAll("-", " ")}: ${error._tag === "SchemaError" ? error._tag : error.message}`
      })
  )

export const make = Effect.gen(function* () {
  const database = yield* MobileDatabase

  const load = <Record extends { readonly environmentId: string }>(
    schema: Schema.ConstraintCodec<Record, string>,
    operation: ConnectionPersistenceOperation,
    environmentId: EnvironmentId,
    kind: ClientCacheKind,
    cacheKey: string
  ): Effect.Effect<Option.Option<Record>, ConnectionPersistenceError> =>
    Effect.gen(function* () {
      const payload = yield* database.loadCache(environmentId, kind, cacheKey)
      if (Option.isNone(payload)) return Option.none()
      const record = yield* Effect.result(Schema.decodeEffect(schema)(payload.value))
      if (record._tag === "Success") {
        return record.success.environmentId === environmentId ? Option.some(record.success) : Option.none()
      }
      yield* Effect.logWarning("Discarding corrupt mobile client cache record.").pipe(
        Effect.annotateLogs({ environmentId, kind, cacheKey, ...safeErrorLogAttributes(record.failure) })
      )
      yield* Effect.ignore(database.removeCachePayload(environmentId, kind, cacheKey, payload.value))
      return Option.none()
    }).pipe(failing(operation))

  const save = <Record>(
    schema: Schema.ConstraintCodec<Record, string>,
    operation: ConnectionPersistenceOperation,
    version: number,
    record: Record & { readonly environmentId: EnvironmentId },
    kind: ClientCacheKind,
    cacheKey: string
  ) =>
    Schema.encodeEffect(schema)(record).pipe(
      Effect.flatMap((payload) => database.saveCache(record.environmentId, kind, cacheKey, version, payload)),
      failing(operation)
    )

  return EnvironmentCacheStore.of({
    loadShell: Effect.fn("MobileEnvironmentCache.loadShell")((environmentId) =>
      load(ShellEnvelope, "load-shell", environmentId, "shell", "snapshot").pipe(
        Effect.map(Option.map(({ snapshot }) => snapshot))
      )
    ),
    saveShell: Effect.fn("MobileEnvironmentCache.saveShell")((environmentId, snapshot) =>
      save(
        ShellEnvelope,
        "save-shell",
        SHELL_VERSION,
        { schemaVersion: SHELL_VERSION, environmentId, snapshot },
        "shell",
        "snapshot"
      )
    ),
    loadThread: Effect.fn("MobileEnvironmentCache.loadThread")((environmentId, threadId) =>
      load(ThreadEnvelope, "load-thread", environmentId, "thread", threadId).pipe(
        Effect.map(Option.filter((record) => record.threadId === threadId)),
        Effect.map(Option.map(({ snapshot }) => snapshot))
      )
    ),
    saveThread: Effect.fn("MobileEnvironmentCache.saveThread")((environmentId, snapshot) => {
      const threadId = snapshot.thread.id
      return save(
        ThreadEnvelope,
        "save-thread",
        THREAD_VERSION,
        { schemaVersion: THREAD_VERSION, environmentId, threadId, snapshot },
        "thread",
        threadId
      )
    }),
    removeThread: Effect.fn("MobileEnvironmentCache.removeThread")((environmentId, threadId) =>
      database.removeCache(environmentId, "thread", threadId).pipe(failing("remove-thread"))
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
        SERVER_CONFIG_VERSION,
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
        VCS_REFS_VERSION,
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
