import * as Effect from "effect/Effect"
import { MobilePreferencesStore } from "./MobilePreferencesStore"
import {
  type AgentAwarenessRegistrationRecord,
  MobileStorage,
  type RecentThreadShortcut
} from "./MobileStorage"
import type { Chosen, ChosenPatch, PreferenceGroup, Readings } from "./preferences"
import { runtime } from "./runtime"
import type { SavedRemoteConnection } from "./savedRemoteConnection"

// Storage for code that runs outside the service context. Cells of the preferences show what is written here only
// after their own next write, or a restart.

const preferences = <A, E>(use: (store: MobilePreferencesStore["Service"]) => Effect.Effect<A, E>) =>
  runtime.runPromise(Effect.flatMap(MobilePreferencesStore, use))
const storage = <A, E>(use: (store: MobileStorage["Service"]) => Effect.Effect<A, E>) =>
  runtime.runPromise(Effect.flatMap(MobileStorage, use))

export const loadPreferences = <Fields extends Readings>(group: PreferenceGroup<Fields>) =>
  preferences(({ load }) => Effect.map(load, group.of))
export const updatePreferences = <Fields extends Readings>(
  group: PreferenceGroup<Fields>,
  change: (current: Chosen<Fields>) => ChosenPatch<Fields>
) =>
  preferences(({ update }) =>
    Effect.map(
      update((stored) => change(group.of(stored))),
      group.of
    )
  )

export const loadSavedConnections = () => storage((store) => store.loadSavedConnections)
export const saveConnection = (connection: SavedRemoteConnection) =>
  storage((store) => store.saveConnection(connection))
export const loadOrCreateAgentAwarenessDeviceId = () =>
  storage((store) => store.loadOrCreateAgentAwarenessDeviceId)
export const loadAgentAwarenessDeviceId = () => storage((store) => store.loadAgentAwarenessDeviceId)
export const loadAgentAwarenessRegistrationRecord = () =>
  storage((store) => store.loadAgentAwarenessRegistrationRecord)
export const saveAgentAwarenessRegistrationRecord = (record: AgentAwarenessRegistrationRecord) =>
  storage((store) => store.saveAgentAwarenessRegistrationRecord(record))
export const clearAgentAwarenessRegistrationRecord = () =>
  storage((store) => store.clearAgentAwarenessRegistrationRecord)
export const loadRecentThreadShortcuts = () => storage((store) => store.loadRecentThreadShortcuts)
export const saveRecentThreadShortcuts = (threads: ReadonlyArray<RecentThreadShortcut>) =>
  storage((store) => store.saveRecentThreadShortcuts(threads))
