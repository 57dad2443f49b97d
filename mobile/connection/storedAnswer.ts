import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import * as Schema from "effect/Schema"
import { loadCachedRecord } from "../persistence/cachedRecord"
import type { ClientCacheKind } from "../persistence/clientCacheKind"
import { MobileDatabase } from "../persistence/MobileDatabase"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"

/** Grows when a row was written by something else than its reader. */
const rowChangesAtom = Atom.family((key: string) =>
  Atom.make(0).pipe(Atom.keepAlive, Atom.withLabel(`stored-answer-changes:${key}`))
)

const placeOf = (environmentId: EnvironmentId, kind: ClientCacheKind, cacheKey: string) =>
  JSON.stringify([environmentId, kind, cacheKey])

export interface StoredAnswerOptions<Answer> {
  /** The answer's own schema, by which it is also stored. */
  readonly answer: Schema.ConstraintCodec<Answer, unknown>
  readonly kind: ClientCacheKind
  /** Grows with every change that makes older rows unreadable. */
  readonly schemaVersion: number
}

export interface AnswerRow<Answer> {
  readonly schemaVersion: number
  /** From when it is, in ISO 8601. */
  readonly fetchedAt: string
  readonly snapshot: Answer
}

/** The later of two, or the one that there is. */
export const newerRow = <Answer>(
  one: Option.Option<AnswerRow<Answer>>,
  other: Option.Option<AnswerRow<Answer>>
): Option.Option<AnswerRow<Answer>> =>
  Option.isSome(one) &&
  Option.isSome(other) &&
  Date.parse(other.value.fetchedAt) > Date.parse(one.value.fetchedAt)
    ? other
    : Option.orElse(one, () => other)

/** A kind of answer that outlasts the app. It comes from the computer itself, or sealed while that is away. */
export const defineStoredAnswer = <Answer>({ answer, kind, schemaVersion }: StoredAnswerOptions<Answer>) => {
  const Row = Schema.fromJsonString(
    Schema.toCodecJson(
      Schema.Struct({
        schemaVersion: Schema.Literal(schemaVersion),
        fetchedAt: Schema.String,
        snapshot: answer
      })
    )
  )
  const load = (environmentId: EnvironmentId, cacheKey: string) =>
    loadCachedRecord(Row, { environmentId, kind, cacheKey }) as Effect.Effect<
      Option.Option<AnswerRow<Answer>>,
      unknown,
      MobileDatabase
    >

  /** What a removed computer said is not kept. */
  const save = Effect.fnUntraced(function* (
    environmentId: EnvironmentId,
    cacheKey: string,
    { fetchedAt, snapshot }: Omit<AnswerRow<Answer>, "schemaVersion">
  ) {
    const database = yield* MobileDatabase
    const registry = yield* EnvironmentRegistry
    const payload = yield* Schema.encodeEffect(Row)({ schemaVersion, fetchedAt, snapshot } as typeof Row.Type)
    yield* registry.whileRegistered(
      environmentId,
      database.saveCache(environmentId, kind, cacheKey, schemaVersion, payload)
    )
  })

  return {
    answer,
    schemaVersion,
    save,

    /** For what did not come at a screen's own request. False when something newer is there. */
    saveNews: Effect.fnUntraced(function* (
      environmentId: EnvironmentId,
      cacheKey: string,
      news: Omit<AnswerRow<Answer>, "schemaVersion">
    ) {
      const known = yield* Effect.orElseSucceed(load(environmentId, cacheKey), Option.none)
      if (Option.isSome(known) && Date.parse(known.value.fetchedAt) >= Date.parse(news.fetchedAt))
        return false
      yield* save(environmentId, cacheKey, news)
      appAtomRegistry.update(rowChangesAtom(placeOf(environmentId, kind, cacheKey)), (count) => count + 1)
      return true
    }),

    /** Reads the row anew whenever news have taken its place. */
    storedAtom: (environmentId: EnvironmentId, cacheKey: string) =>
      connectionAtomRuntime.atom((get) => {
        get(rowChangesAtom(placeOf(environmentId, kind, cacheKey)))
        return load(environmentId, cacheKey)
      })
  }
}

export type StoredAnswer<Answer> = ReturnType<typeof defineStoredAnswer<Answer>>
