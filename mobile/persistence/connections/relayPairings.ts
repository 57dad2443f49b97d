import { RelayPairingMetadata } from "@quarnix/client-runtime/relay/relayPairing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { ForwardCompatibleArray } from "@quarnix/contracts/schema"
import { safeErrorLogAttributes } from "@quarnix/shared/safeErrorLogAttributes"
import * as Effect from "effect/Effect"
import * as Atom from "effect/reactivity/Atom"
import * as Schema from "effect/Schema"
import * as Semaphore from "effect/Semaphore"
import { make as storage, type MobileSecureStorageError } from "../MobileSecureStorage"

// How each computer is reached over the relay, if it was paired for that.

const KEY = "veskora.relay-pairings.v1"

const Document = Schema.fromJsonString(
  Schema.Struct({ schemaVersion: Schema.Literal(1), entries: ForwardCompatibleArray(RelayPairingMetadata) })
)

type Pairings = ReadonlyMap<EnvironmentId, RelayPairingMetadata>

/** Null until they have been read. */
export const relayPairingsAtom = Atom.make<Pairings | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:relay-pairings")
)

const known = () => appAtomRegistry.get(relayPairingsAtom)

const decode = (text: string | null): Effect.Effect<Pairings> => {
  if (text === null || text.trim() === "") return Effect.succeed(new Map())
  return Schema.decodeUnknownEffect(Document)(text).pipe(
    Effect.map(({ entries }) => new Map(entries.map((entry) => [entry.environmentId, entry]))),
    Effect.catch((error) =>
      Effect.logWarning("Discarding corrupt relay pairing metadata.").pipe(
        Effect.annotateLogs({ ...safeErrorLogAttributes(error) }),
        Effect.as(new Map())
      )
    )
  )
}

/** A failed read is tried again by the next call: pairings that were never read must not be overwritten. */
const read = Effect.suspend(() => {
  const pairings = known()
  return pairings === null
    ? Effect.tap(Effect.flatMap(storage.getItem(KEY), decode), (loaded) =>
        Effect.sync(() => appAtomRegistry.set(relayPairingsAtom, loaded))
      )
    : Effect.succeed(pairings)
})

/** Reading, changing and writing is one step. */
const lock = Semaphore.makeUnsafe(1)

const change = (next: (pairings: Pairings) => Pairings): Effect.Effect<void, MobileSecureStorageError> =>
  Effect.gen(function* () {
    const before = yield* read
    const after = next(before)
    if (after === before) return
    const document = yield* Effect.orDie(
      Schema.encodeEffect(Document)({ schemaVersion: 1, entries: [...after.values()] })
    )
    yield* storage.setItem(KEY, document)
    appAtomRegistry.set(relayPairingsAtom, after)
  }).pipe(lock.withPermit)

export const loadRelayPairings: Effect.Effect<Pairings, MobileSecureStorageError> = lock.withPermit(read)

/** Takes the place of what was known of the same computer. */
export const putRelayPairing = (pairing: RelayPairingMetadata) =>
  change((pairings) => new Map(pairings).set(pairing.environmentId, pairing))

/** Changes what is known of a computer, unless it was removed meanwhile. */
export const updateRelayPairing = (environmentId: EnvironmentId, news: Partial<RelayPairingMetadata>) =>
  change((pairings) => {
    const pairing = pairings.get(environmentId)
    return pairing === undefined ? pairings : new Map(pairings).set(environmentId, { ...pairing, ...news })
  })

export const removeRelayPairing = (environmentId: EnvironmentId) =>
  change((pairings) =>
    pairings.has(environmentId) ? new Map([...pairings].filter(([id]) => id !== environmentId)) : pairings
  )

/** Null for a computer that is reached directly, and for all of them until they have been read. */
export const relayPairingOf = (environmentId: EnvironmentId): RelayPairingMetadata | null =>
  known()?.get(environmentId) ?? null

export const listRelayPairingMetadata = (): ReadonlyArray<RelayPairingMetadata> => [
  ...(known()?.values() ?? [])
]

export const isRelayPairingMetadataLoaded = (): boolean => known() !== null

/** For code outside screens. The returned function ends the subscription. */
export const subscribeRelayPairingMetadata = (listener: () => void): (() => void) =>
  appAtomRegistry.subscribe(relayPairingsAtom, listener)
