import { fieldsOf, isFilled } from "@quarnix/shared/jsonFields"
import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Semaphore from "effect/Semaphore"
import { AGENT_AWARENESS_DEVICE_ID_KEY, agentAwarenessDeviceId } from "./agentAwarenessDeviceId"
import {
  isRelayManagedConnection,
  type SavedRemoteConnection,
  toStableSavedRemoteConnection
} from "./connections/savedConnection"
import { MobileSecureStorage } from "./MobileSecureStorage"
import { parseStoredJson, toStoredJson } from "./storedJson"

const CONNECTIONS_KEY = "veskora.connections"
const REGISTRATION_KEY = "veskora.agent-awareness.registration"
const SHORTCUTS_KEY = "veskora.recent-thread-shortcuts"

/** What the phone is registered as, to hear of the agents' work. */
export interface AgentAwarenessRegistrationRecord {
  readonly identity: string
  readonly signature: string
  readonly pushToStartToken?: string
}

export interface RecentThreadShortcut {
  readonly environmentId: string
  readonly threadId: string
  /** May be empty. */
  readonly title: string
}

const isReachable = (entry: unknown): entry is SavedRemoteConnection => {
  const { bearerToken, environmentId } = fieldsOf(entry)
  return isFilled(environmentId) && (isFilled(bearerToken) || isRelayManagedConnection(fieldsOf(entry)))
}

const isShortcut = (entry: unknown): entry is RecentThreadShortcut => {
  const { environmentId, threadId, title } = fieldsOf(entry)
  return isFilled(environmentId) && isFilled(threadId) && typeof title === "string"
}

const toRegistration = (value: unknown): AgentAwarenessRegistrationRecord | null => {
  const { identity, pushToStartToken, signature } = fieldsOf(value)
  if (typeof identity !== "string" || typeof signature !== "string") return null
  return { identity, signature, ...(isFilled(pushToStartToken) && { pushToStartToken }) }
}

const make = Effect.gen(function* () {
  const storage = yield* MobileSecureStorage
  // A list is read, changed and written as one step: two computers saved at once both stay.
  const permit = yield* Semaphore.make(1)

  const readJson = Effect.fn("MobileStorage.readJson")(function* (key: string) {
    return yield* parseStoredJson(key, yield* storage.getItem(key))
  })
  const writeJson = Effect.fn("MobileStorage.writeJson")(function* (key: string, value: object) {
    yield* storage.setItem(key, yield* toStoredJson(key, value))
  })
  const listIn = (key: string, field: string) =>
    Effect.map(readJson(key), (value): ReadonlyArray<unknown> => {
      const list = fieldsOf(value)[field]
      return Array.isArray(list) ? list : []
    })

  const loadSavedConnections = Effect.map(listIn(CONNECTIONS_KEY, "connections"), (entries) =>
    entries.filter(isReachable)
  )
  const changeConnections = (
    change: (saved: ReadonlyArray<SavedRemoteConnection>) => ReadonlyArray<SavedRemoteConnection>
  ) =>
    loadSavedConnections.pipe(
      Effect.flatMap((saved) => writeJson(CONNECTIONS_KEY, { connections: change(saved) })),
      permit.withPermit
    )

  return {
    loadSavedConnections,
    /** Saves a computer, in place of what was saved about it. */
    saveConnection: Effect.fn("MobileStorage.saveConnection")((connection: SavedRemoteConnection) => {
      const stable = toStableSavedRemoteConnection(connection)
      const isSame = (saved: SavedRemoteConnection) => saved.environmentId === stable.environmentId
      return changeConnections((all) =>
        all.some(isSame) ? all.map((saved) => (isSame(saved) ? stable : saved)) : [...all, stable]
      )
    }),
    clearSavedConnection: Effect.fn("MobileStorage.clearSavedConnection")((environmentId: string) =>
      changeConnections((all) => all.filter((saved) => saved.environmentId !== environmentId))
    ),

    loadOrCreateAgentAwarenessDeviceId: Effect.provideService(
      agentAwarenessDeviceId,
      MobileSecureStorage,
      storage
    ),
    /** The phone's id. Null until it has been made, which happens when it is first needed. */
    loadAgentAwarenessDeviceId: Effect.map(storage.getItem(AGENT_AWARENESS_DEVICE_ID_KEY), (id) =>
      isFilled(id) ? id : null
    ),

    loadAgentAwarenessRegistrationRecord: Effect.map(readJson(REGISTRATION_KEY), toRegistration),
    saveAgentAwarenessRegistrationRecord: (record: AgentAwarenessRegistrationRecord) =>
      writeJson(REGISTRATION_KEY, record),
    clearAgentAwarenessRegistrationRecord: storage.setItem(REGISTRATION_KEY, ""),

    loadRecentThreadShortcuts: Effect.map(listIn(SHORTCUTS_KEY, "threads"), (entries) =>
      entries.filter(isShortcut)
    ),
    saveRecentThreadShortcuts: (threads: ReadonlyArray<RecentThreadShortcut>) =>
      writeJson(SHORTCUTS_KEY, { threads })
  }
}).pipe(Effect.withSpan("MobileStorage.make"))

/** Small records under keys of their own. */
export class MobileStorage extends Context.Service<MobileStorage, Effect.Success<typeof make>>()(
  "mobile/persistence/MobileStorage"
) {}

export const layer = Layer.effect(MobileStorage, make)
