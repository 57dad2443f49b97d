import { it } from "@effect/vitest"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { beforeEach, expect, vi } from "vitest"
import { secureStorage } from "../../platform/storage/secrets/secureStorage"
import {
  listRelayPairingMetadata,
  loadRelayPairings,
  setRelayPairingMetadata,
  relayPairingOf,
  relayPairingsAtom,
  deleteRelayPairingMetadata,
  updateRelayPairing
} from "./relayPairings"

const KEY = "veskora.relay-pairings.v1"
const [office, home] = [EnvironmentId.make("office"), EnvironmentId.make("home")]
const pairing = (environmentId: EnvironmentId) => ({
  environmentId,
  backendOrigin: "https://office.test/",
  relayUrl: "wss://service.test/v1/relay",
  publicKey: "k",
  did: "d"
})
const forget = () => appAtomRegistry.set(relayPairingsAtom, null)
const ids = () => listRelayPairingMetadata().map(({ environmentId }) => environmentId)

beforeEach(async () => {
  vi.restoreAllMocks()
  vi.spyOn(console, "log").mockReturnValue()
  await secureStorage.removeItem(KEY)
  forget()
})

it.effect("are there again after a start, and writes that meet both last", () =>
  Effect.gen(function* () {
    yield* Effect.all([setRelayPairingMetadata(pairing(office)), setRelayPairingMetadata(pairing(home))], {
      concurrency: 2
    })
    forget()
    expect(relayPairingOf(office)).toBe(null)
    yield* loadRelayPairings
    expect(ids()).toEqual([office, home])
  })
)

it.effect("are not written over while they cannot be read, nor changed where they cannot be written", () =>
  Effect.gen(function* () {
    yield* setRelayPairingMetadata(pairing(office))
    forget()
    const read = vi.spyOn(secureStorage, "getItem").mockRejectedValue(new Error("locked"))
    yield* Effect.flip(setRelayPairingMetadata(pairing(home)))
    read.mockRestore()
    const write = vi.spyOn(secureStorage, "setItem").mockRejectedValue(new Error("full"))
    yield* Effect.flip(setRelayPairingMetadata(pairing(home)))
    expect(ids()).toEqual([office])
    write.mockRestore()
    yield* setRelayPairingMetadata(pairing(home))
    expect(ids()).toEqual([office, home])
  })
)

it.effect("begin anew where nobody can make sense of them", () =>
  Effect.gen(function* () {
    yield* Effect.promise(() => secureStorage.setItem(KEY, '{"schemaVersion":2,"entries":[]}'))
    yield* setRelayPairingMetadata(pairing(home))
    expect(ids()).toEqual([home])
  })
)

it.effect("news of a computer that was removed does not bring it back", () =>
  Effect.gen(function* () {
    yield* setRelayPairingMetadata(pairing(office))
    yield* updateRelayPairing(office, { conversationSyncVersion: 2 })
    expect(relayPairingOf(office)).toEqual({ ...pairing(office), conversationSyncVersion: 2 })
    yield* deleteRelayPairingMetadata(office)
    yield* updateRelayPairing(office, { conversationSyncVersion: 3 })
    expect(ids()).toEqual([])
  })
)

it.effect("are none where the file is damaged, and can be stored anew", () =>
  Effect.gen(function* () {
    yield* Effect.promise(() => secureStorage.setItem(KEY, '{"schemaVersion":1,"entries":[{'))
    yield* loadRelayPairings
    expect(ids()).toEqual([])
    yield* setRelayPairingMetadata(pairing(office))
    forget()
    yield* loadRelayPairings
    expect(ids()).toEqual([office])
  })
)
