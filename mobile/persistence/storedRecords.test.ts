import * as Effect from "effect/Effect"
import { expect, it } from "vitest"
import { secureStorage } from "../platform/storage/secrets/secureStorage"
import { layer as secureStorageLayer } from "./MobileSecureStorage"
import { layer, MobileStorage } from "./MobileStorage"
import { randomHex } from "./randomHex"
import {
  clearAgentAwarenessRegistrationRecord,
  loadAgentAwarenessDeviceId,
  loadAgentAwarenessRegistrationRecord,
  loadOrCreateAgentAwarenessDeviceId,
  loadRecentThreadShortcuts,
  loadSavedConnections,
  saveAgentAwarenessRegistrationRecord,
  saveConnection,
  saveRecentThreadShortcuts
} from "./storedRecords"

const CONNECTIONS = "veskora.connections"

const direct = (environmentId: string, bearerToken: string | null = "secret") => ({
  environmentId,
  environmentLabel: environmentId,
  pairingUrl: "",
  displayUrl: "",
  httpBaseUrl: "http://office.test/",
  wsBaseUrl: "ws://office.test/",
  bearerToken,
  authenticationMethod: "bearer" as const
})
const relayed = (environmentId: string) => ({
  ...direct(environmentId, null),
  authenticationMethod: "dpop" as const
})

it("keeps every computer that is saved in the same moment, each in its place, until it is forgotten", async () => {
  await Promise.all(["office", "home"].map((id) => saveConnection(direct(id))))
  await saveConnection({ ...relayed("office"), dpopAccessToken: "for an hour" })
  expect(await loadSavedConnections()).toEqual([relayed("office"), direct("home")])
  expect(await secureStorage.getItem(CONNECTIONS)).not.toContain("for an hour")
  await Effect.runPromise(
    Effect.flatMap(MobileStorage, ({ clearSavedConnection }) => clearSavedConnection("office")).pipe(
      Effect.provide(layer),
      Effect.provide(secureStorageLayer)
    )
  )
  expect(await loadSavedConnections()).toEqual([direct("home")])
})

it.each([
  ["nothing", null, []],
  ["what is no JSON", "{", []],
  ["another kind of record", `{"connections":{}}`, []],
  [
    "computers that nothing leads to",
    JSON.stringify({ connections: [direct("a", " "), direct(""), null, direct("b"), relayed("c")] }),
    [direct("b"), relayed("c")]
  ]
])("reads %s as the computers that can be reached", async (_, stored, expected) => {
  await (stored === null ? secureStorage.removeItem(CONNECTIONS) : secureStorage.setItem(CONNECTIONS, stored))
  expect(await loadSavedConnections()).toEqual(expected)
})

it("forgets a registration, and keeps none by halves", async () => {
  await saveAgentAwarenessRegistrationRecord({ identity: "i", signature: "s", pushToStartToken: "" })
  expect(await loadAgentAwarenessRegistrationRecord()).toEqual({ identity: "i", signature: "s" })
  await clearAgentAwarenessRegistrationRecord()
  expect(await loadAgentAwarenessRegistrationRecord()).toBe(null)
  await secureStorage.setItem("veskora.agent-awareness.registration", `{"identity":"i"}`)
  expect(await loadAgentAwarenessRegistrationRecord()).toBe(null)
})

it("leads back to conversations without a title, and to none without a name", async () => {
  const shortcut = { environmentId: "office", threadId: "t", title: "" }
  await saveRecentThreadShortcuts([shortcut, { ...shortcut, threadId: "" }])
  expect(await loadRecentThreadShortcuts()).toEqual([shortcut])
})

it("has an id for the phone once somebody has needed one", async () => {
  expect(await loadAgentAwarenessDeviceId()).toBe(null)
  const [id] = await Promise.all([loadOrCreateAgentAwarenessDeviceId(), loadOrCreateAgentAwarenessDeviceId()])
  expect(await loadAgentAwarenessDeviceId()).toBe(id)
})

it.each([0, 4, 64])("writes %i random bytes with two digits each", (bytes) => {
  expect(randomHex(bytes)).toMatch(new RegExp(`^[0-9a-f]{${2 * bytes}}$`))
})
