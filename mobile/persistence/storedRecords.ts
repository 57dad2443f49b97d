import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as ManagedRuntime from "effect/ManagedRuntime"
import type { SavedRemoteConnection } from "./connections/savedConnection"
import {
  type AgentAwarenessRegistrationRecord,
  layer,
  MobileStorage,
  type RecentThreadShortcut
} from "./MobileStorage"
import { runtimeContextLayer } from "./runtime"

// The records of `MobileStorage`, for code that awaits promises.

/** One instance for all callers, so that their changes wait for each other. */
const records = ManagedRuntime.make(Layer.provide(layer, runtimeContextLayer))

const use = <A, E>(run: (storage: MobileStorage["Service"]) => Effect.Effect<A, E>) =>
  records.runPromise(Effect.flatMap(MobileStorage, run))

export const loadSavedConnections = () => use((storage) => storage.loadSavedConnections)
export const saveConnection = (connection: SavedRemoteConnection) =>
  use((storage) => storage.saveConnection(connection))

export const loadOrCreateAgentAwarenessDeviceId = () =>
  use((storage) => storage.loadOrCreateAgentAwarenessDeviceId)
export const loadAgentAwarenessDeviceId = () => use((storage) => storage.loadAgentAwarenessDeviceId)

export const loadAgentAwarenessRegistrationRecord = () =>
  use((storage) => storage.loadAgentAwarenessRegistrationRecord)
export const saveAgentAwarenessRegistrationRecord = (record: AgentAwarenessRegistrationRecord) =>
  use((storage) => storage.saveAgentAwarenessRegistrationRecord(record))
export const clearAgentAwarenessRegistrationRecord = () =>
  use((storage) => storage.clearAgentAwarenessRegistrationRecord)

export const loadRecentThreadShortcuts = () => use((storage) => storage.loadRecentThreadShortcuts)
export const saveRecentThreadShortcuts = (threads: ReadonlyArray<RecentThreadShortcut>) =>
  use((storage) => storage.saveRecentThreadShortcuts(threads))
