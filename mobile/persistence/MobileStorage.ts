import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Schema from "effect/Schema"
import * as Semaphore from "effect/Semaphore"
import { uuidv4 } from "./identifiers"
import { MobileSecureStorage, type MobileSecureStorageError } from "./MobileSecureStorage"
import {
  isRelayManagedConnection,
  type SavedRemoteConnection,
  toStableSavedRemoteConnection
} from "./savedRemoteConnection"
import { type MobileStorageEncodeError, parseStoredJson, toStoredJson } from "./storedJson"

class MobileDeviceIdGenerationError extends Schema.TaggedError<MobileDeviceIdGenerationError>()(
  "MobileDeviceIdGenerationError",
  { cause: Schema.Defect() }
) {
  override get message() {
    return "Failed to generate the mobile agent-awareness device id."
  }
}

export interface AgentAwarenessRegistrationRecord {
  readonly identity: string
  readonly signature: string
  readonly pushToStartToken?: string
}

export interface RecentThreadShortcut {
  readonly environmentId: string
  readonly threadId: string
  readonly title: string
}

type Read<A> = Effect.Effect<A, MobileSecureStorageError>
type Write = Effect.Effect<void, MobileSecureStorageError | MobileStorageEncodeError>

/** Small named values in secure storage. */
export class MobileStorage extends Context.Service<
  MobileStorage,
  {
    readonly loadSavedConnections: Read<ReadonlyArray<SavedRemoteConnection>>
    /** Takes the place of what was saved for the same computer. */
    readonly saveConnection: (connection: SavedRemoteConnection) => Write
    readonly clearSavedConnection: (environmentId: string) => Write
    /** Stays the same until the app's data is erased. */
    readonly loadOrCreateAgentAwarenessDeviceId: Effect.Effect<
      string,
      MobileSecureStorageError | MobileDeviceIdGenerationError
    >
    readonly loadAgentAwarenessDeviceId: Read<string | null>
    readonly loadAgentAwarenessRegistrationRecord: Read<AgentAwarenessRegistrationRecord | null>
    readonly saveAgentAwarenessRegistrationRecord: (record: AgentAwarenessRegistrationRecord) => Write
    readonly clearAgentAwarenessRegistrationRecord: Effect.Effect<void, MobileSecureStorageError>
    readonly loadRecentThreadShortcuts: Read<ReadonlyArray<RecentThreadShortcut>>
    readonly saveRecentThreadShortcuts: (threads: ReadonlyArray<RecentThreadShortcut>) => Write
  }
>()("mobile/persistence/MobileStorage") {}

const CONNECTIONS_KEY = "veskora.connections"
const DEVICE_ID_KEY = "veskora.agent-awareness.device-id"
const REGISTRATION_KEY = "veskora.agent-awareness.registration"
const SHORTCUTS_KEY = "veskora.recent-thread-shortcuts"

const isObject = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === "object" && value !== null
const isFilled = (value: unknown) => typeof value === "string" && value !== ""

const listIn = (value: unknown, member: string): ReadonlyArray<unknown> => {
  const list = isObject(value) ? value[member] : undefined
  return Array.isArray(list) ? list : []
}

/** Without a credential of its own only the relay can reach a computer. */
const isUsable = (value: unknown): value is SavedRemoteConnection => {
  if (!isObject(value) || !isFilled(value["environmentId"])) return false
  const { bearerToken } = value
  return (typeof bearerToken === "string" && bearerToken.trim() !== "") || isRelayManagedConnection(value)
}

const isShortcut = (value: unknown): value is RecentThreadShortcut =>
  isObject(value) &&
  isFilled(value["environmentId"]) &&
  isFilled(value["threadId"]) &&
  typeof value["title"] === "string"

const toRegistration = (value: unknown): AgentAwarenessRegistrationRecord | null => {
  if (!isObject(value)) return null
  const { identity, pushToStartToken, signature } = value
  if (typeof identity !== "string" || typeof signature !== "string") return null
  return typeof pushToStartToken === "string" && pushToStartToken !== ""
    ? { identity, signature, pushToStartToken }
    : { identity, signature }
}

export const make = Effect.gen(function* () {
  const storage = yield* MobileSecureStorage
  // Whoever reads a value to write it back does so alone.
  const permit = yield* Semaphore.make(1)

  const readJson = Effect.fn("MobileStorage.readJson")((key: string) =>
    Effect.flatMap(storage.getItem(key), (text) => parseStoredJson(key, text))
  )
  const writeJson = Effect.fn("MobileStorage.writeJson")((key: string, value: unknown) =>
    Effect.flatMap(toStoredJson(key, value), (text) => storage.setItem(key, text))
  )

  const loadSavedConnections = Effect.map(readJson(CONNECTIONS_KEY), (value) =>
    listIn(value, "connections").filter(isUsable)
  )
  const changeConnections = (
    change: (connections: ReadonlyArray<SavedRemoteConnection>) => ReadonlyArray<SavedRemoteConnection>
  ) =>
    permit.withPermit(
      Effect.flatMap(loadSavedConnections, (connections) =>
        writeJson(CONNECTIONS_KEY, { connections: change(connections) })
      )
    )

  const loadAgentAwarenessDeviceId = Effect.map(storage.getItem(DEVICE_ID_KEY), (id) =>
    id?.trim() ? id : null
  )

  return MobileStorage.of({
    loadSavedConnections,
    saveConnection: Effect.fn("MobileStorage.saveConnection")((connection) =>
      changeConnections((connections) => {
        const stable = toStableSavedRemoteConnection(connection)
        const isSame = ({ environmentId }: SavedRemoteConnection) =>
          environmentId === connection.environmentId
        return connections.some(isSame)
          ? connections.map((saved) => (isSame(saved) ? stable : saved))
          : [...connections, stable]
      })
    ),
    clearSavedConnection: Effect.fn("MobileStorage.clearSavedConnection")((id) =>
      changeConnections((connections) => connections.filter(({ environmentId }) => environmentId !== id))
    ),
    loadOrCreateAgentAwarenessDeviceId: permit.withPermit(
      Effect.gen(function* () {
        const known = yield* loadAgentAwarenessDeviceId
        if (known !== null) return known
        const id = yield* Effect.try({
          try: uuidv4,
          catch: (cause) => new MobileDeviceIdGenerationError({ cause })
        })
        yield* storage.setItem(DEVICE_ID_KEY, id)
        return id
      })
    ),
    loadAgentAwarenessDeviceId,
    loadAgentAwarenessRegistrationRecord: Effect.map(readJson(REGISTRATION_KEY), toRegistration),
    saveAgentAwarenessRegistrationRecord: (record) => writeJson(REGISTRATION_KEY, record),
    clearAgentAwarenessRegistrationRecord: storage.setItem(REGISTRATION_KEY, ""),
    loadRecentThreadShortcuts: Effect.map(readJson(SHORTCUTS_KEY), (value) =>
      listIn(value, "threads").filter(isShortcut)
    ),
    saveRecentThreadShortcuts: (threads) => writeJson(SHORTCUTS_KEY, { threads })
  })
}).pipe(Effect.withSpan("MobileStorage.make"))

export const layer = Layer.effect(MobileStorage, make)
