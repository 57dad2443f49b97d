import { RelayPairingMetadata } from "@quarnix/client-runtime/relay/relayPairing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { ForwardCompatibleArray } from "@quarnix/contracts/schema"
import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Effect from "effect/Effect"
import * as Atom from "effect/reactivity/Atom"
import * as Schema from "effect/Schema"
import * as Semaphore from "effect/Semaphore"
import * as Struct from "effect/Struct"
import { make as storage, type MobileSecureStorageError } from "../MobileSecureStorage"

// How each computer is reached over the relay, if it was paired for that.

const KEY = "veskora.relay-pairings.v1"

const Entries = ForwardCompatibleArray(RelayPairingMetadata)

const Document = Schema.fromJsonString(
  Schema.Struct({
    schemaVersion: Schema.Literal(1),
    entries: Entries,
    awaited: Schema.optionalKey(Entries)
  })
)

type Pairings = ReadonlyMap<EnvironmentId, RelayPairingMetadata>

/** How computers are reached over the relay. Null until that has been read. */
export const relayPairingsAtom = Atom.make<Pairings | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:relay-pairings")
)

/** Pairings of computers that do not let the phone in over the relay yet. Until then they are reached directly. */
export const awaitedRelayPairingsAtom = Atom.make<Pairings>(new Map()).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:awaited-relay-pairings")
)

interface Stored {
  readonly entries: Pairings
  readonly awaited: Pairings
}

const known = () => appAtomRegistry.get(relayPairingsAtom)

const byComputer = (entries: ReadonlyArray<RelayPairingMetadata>): Pairings =>
  new Map(entries.map((entry) => [entry.environmentId, entry]))

const show = ({ awaited, entries }: Stored) => {
  appAtomRegistry.set(awaitedRelayPairingsAtom, awaited)
  appAtomRegistry.set(relayPairingsAtom, entries)
}

const decode = (text: string | null): Effect.Effect<Stored> => {
  const nothing: Stored = { entries: new Map(), awaited: new Map() }
  if (text === null || text.trim() === "") return Effect.succeed(nothing)
  return Schema.decodeUnknownEffect(Document)(text).pipe(
    Effect.map(({ awaited = [], entries }) => ({
      entries: byComputer(entries),
      awaited: byComputer(awaited)
    })),
    Effect.catch((error) =>
      Effect.as(logWarningOf()("Discarding corrupt relay pairing metadata.")(error), nothing)
    )
  )
}

/** A failed read is tried again by the next call: pairings that were never read must not be overwritten. */
const read = Effect.suspend(() => {
  const entries = known()
  return entries === null
    ? Effect.tap(Effect.flatMap(storage.getItem(KEY), decode), (stored) => Effect.sync(() => show(stored)))
    : Effect.succeed<Stored>({ entries, awaited: appAtomRegistry.get(awaitedRelayPairingsAtom) })
})

/** Makes one step of reading, changing and writing. */
const lock = Semaphore.makeUnsafe(1)

const change = (next: (stored: Stored) => Stored): Effect.Effect<void, MobileSecureStorageError> =>
  Effect.gen(function* () {
    const before = yield* read
    const after = next(before)
    if (after === before) return
    const document = yield* Effect.orDie(
      Schema.encodeEffect(Document)({
        schemaVersion: 1,
        entries: [...after.entries.values()],
        awaited: [...after.awaited.values()]
      })
    )
    yield* storage.setItem(KEY, document)
    show(after)
  }).pipe(lock.withPermit)

const without = (pairings: Pairings, environmentId: EnvironmentId): Pairings =>
  new Map([...pairings].filter(([id]) => id !== environmentId))

export const loadRelayPairings: Effect.Effect<Pairings, MobileSecureStorageError> = lock.withPermit(
  Effect.map(read, ({ entries }) => entries)
)

/** Stores a pairing, in place of what was known of the same computer. */
export const setRelayPairingMetadata = (pairing: RelayPairingMetadata) =>
  change(({ awaited, entries }) => ({
    entries: new Map(entries).set(pairing.environmentId, pairing),
    awaited: without(awaited, pairing.environmentId)
  }))

/** Stores a pairing for later: the computer is reached directly until it lets the phone in over the relay. */
export const awaitRelayPairing = (pairing: RelayPairingMetadata) =>
  change(({ awaited, entries }) => ({
    entries: without(entries, pairing.environmentId),
    awaited: new Map(awaited).set(pairing.environmentId, pairing)
  }))

/** Call this once the computer can be reached over this relay. Does nothing if the computer was removed meanwhile. */
export const endRelayWait = (environmentId: EnvironmentId, relayUrl: string) =>
  change((stored) => {
    const awaited = stored.awaited.get(environmentId)
    if (awaited === undefined) return stored
    const pairing = { ...Struct.omit(awaited, ["wasRefused"]), relayUrl }
    return {
      entries: new Map(stored.entries).set(environmentId, pairing),
      awaited: without(stored.awaited, environmentId)
    }
  })

/** Changes what is known of a computer, unless it was removed meanwhile. */
export const updateRelayPairing = (environmentId: EnvironmentId, news: Partial<RelayPairingMetadata>) =>
  change((stored) => {
    const pairing = stored.entries.get(environmentId)
    if (pairing === undefined) return stored
    return { ...stored, entries: new Map(stored.entries).set(environmentId, { ...pairing, ...news }) }
  })

export const deleteRelayPairingMetadata = (environmentId: EnvironmentId) =>
  change((stored) =>
    stored.entries.has(environmentId) || stored.awaited.has(environmentId)
      ? { entries: without(stored.entries, environmentId), awaited: without(stored.awaited, environmentId) }
      : stored
  )

/**
 * How a computer is reached over the relay. Null if it is reached directly, and for all computers until the pairings have been
 * read.
 */
export const relayPairingOf = (environmentId: EnvironmentId): RelayPairingMetadata | null =>
  known()?.get(environmentId) ?? null

export const listRelayPairingMetadata = (): ReadonlyArray<RelayPairingMetadata> => [
  ...(known()?.values() ?? [])
]

export const isRelayPairingMetadataLoaded = (): boolean => known() !== null

/** Calls the listener whenever a pairing changes, for code outside screens. The returned function ends the subscription. */
export const subscribeRelayPairingMetadata = (listener: () => void): (() => void) =>
  appAtomRegistry.subscribe(relayPairingsAtom, listener)
