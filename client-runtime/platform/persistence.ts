import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import type {
  OrchestrationShellSnapshot,
  OrchestrationThreadDetailSnapshot
} from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import type { VcsListRefsResult } from "@quarnix/contracts/sourceControl/gitOperations"
import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import type * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import type { ConnectionRegistration } from "../connection/registrations.ts"
import type { PersistedConnectionTarget } from "../connection/targets.ts"

export const ConnectionPersistenceOperation = Schema.Literals([
  "list-targets",
  "register-connection",
  "remove-connection",
  "load-shell",
  "save-shell",
  "load-thread",
  "save-thread",
  "remove-thread",
  "load-server-config",
  "save-server-config",
  "load-vcs-refs",
  "save-vcs-refs",
  "remove-vcs-refs",
  "clear-vcs-refs",
  "clear-environment"
])
export type ConnectionPersistenceOperation = typeof ConnectionPersistenceOperation.Type

export class ConnectionPersistenceError extends Schema.TaggedError<ConnectionPersistenceError>()(
  "ConnectionPersistenceError",
  { operation: ConnectionPersistenceOperation, message: Schema.String }
) {}

type Persisted<A> = Effect.Effect<A, ConnectionPersistenceError>

/** The saved computers, in the order in which they were added. */
export class ConnectionTargetStore extends Context.Service<
  ConnectionTargetStore,
  { readonly list: Persisted<ReadonlyArray<PersistedConnectionTarget>> }
>()("@quarnix/client-runtime/platform/persistence/ConnectionTargetStore") {}

export class ConnectionRegistrationStore extends Context.Service<
  ConnectionRegistrationStore,
  {
    /** Saves a computer in place of what was saved for it before. */
    readonly register: (registration: ConnectionRegistration) => Persisted<void>
    /** Removes the target with its profile, credential and tokens. */
    readonly remove: (target: PersistedConnectionTarget) => Persisted<void>
  }
>()("@quarnix/client-runtime/platform/persistence/ConnectionRegistrationStore") {}

/** What was last known of a computer. A record that is corrupt, or another computer's, loads as none. */
export class EnvironmentCacheStore extends Context.Service<
  EnvironmentCacheStore,
  {
    readonly loadShell: (environmentId: EnvironmentId) => Persisted<Option.Option<OrchestrationShellSnapshot>>
    /** `written` is the list as it was loaded or last saved. If it is given, only what has changed since is written. */
    readonly saveShell: (
      environmentId: EnvironmentId,
      snapshot: OrchestrationShellSnapshot,
      written?: OrchestrationShellSnapshot
    ) => Persisted<void>
    readonly loadThread: (
      environmentId: EnvironmentId,
      threadId: ThreadId
    ) => Persisted<Option.Option<OrchestrationThreadDetailSnapshot>>
    readonly saveThread: (
      environmentId: EnvironmentId,
      snapshot: OrchestrationThreadDetailSnapshot
    ) => Persisted<void>
    readonly removeThread: (environmentId: EnvironmentId, threadId: ThreadId) => Persisted<void>
    readonly loadServerConfig: (environmentId: EnvironmentId) => Persisted<Option.Option<ServerConfig>>
    readonly saveServerConfig: (environmentId: EnvironmentId, config: ServerConfig) => Persisted<void>
    readonly loadVcsRefs: (
      environmentId: EnvironmentId,
      cwd: string
    ) => Persisted<Option.Option<VcsListRefsResult>>
    readonly saveVcsRefs: (
      environmentId: EnvironmentId,
      cwd: string,
      refs: VcsListRefsResult
    ) => Persisted<void>
    readonly removeVcsRefs: (environmentId: EnvironmentId, cwd: string) => Persisted<void>
    readonly clearVcsRefs: (environmentId: EnvironmentId) => Persisted<void>
    readonly clear: (environmentId: EnvironmentId) => Persisted<void>
  }
>()("@quarnix/client-runtime/platform/persistence/EnvironmentCacheStore") {}

/** Deletes what else the host keeps for a removed computer: drafts, queued messages, pairing records. */
export const EnvironmentOwnedDataCleanup = Context.Reference<{
  readonly clear: (environmentId: EnvironmentId) => Effect.Effect<void>
}>("@quarnix/client-runtime/platform/persistence/EnvironmentOwnedDataCleanup", {
  defaultValue: () => ({ clear: () => Effect.void })
})
