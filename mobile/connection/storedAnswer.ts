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
import { nextMoment } from "./moments"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"

/** What came since the start without a question of this phone. */
const newsAtom = Atom.family((key: string) =>
  Atom.make<ArrivedRow<unknown> | null>(null).pipe(Atom.withLabel(`stored-answer-news:${key}`))
)

const placeOf = (environmentId: EnvironmentId, kind: ClientCacheKind, cacheKey: string) =>
  JSON.stringify([environmentId, kind, cacheKey])

export interface StoredAnswerOptions<Answer> {
  /** The answer's own schema, by which it is also stored. */
  readonly answer: Schema.ConstraintCodec<Answer, unknown>
  readonly kind: ClientCacheKind
  /** Grows with every change that makes older rows unreadable. */
  readonly schemaVersion: number
  /** When the computer made the answer, by its own clock. */
  readonly madeAt: (answer: Answer) => string | undefined
}

export interface AnswerRow<Answer> {
  readonly schemaVersion: number
  /** From when it is, in ISO 8601. */
  readonly fetchedAt: string
  readonly snapshot: Answer
}

/**
 * A row that has come since the start, and when. What this phone did before the moment `askedAt` shows in it: that is when
 * it was asked for, or for what came unasked, when it was made.
 */
export interface ArrivedRow<Answer> extends AnswerRow<Answer> {
  readonly askedAt: number
  readonly cameAt: number
}

/** A kind of answer that outlasts the app. It comes from the computer itself, or sealed while that is away. */
export const defineStoredAnswer = <Answer>(options: StoredAnswerOptions<Answer>) => {
  const { answer, kind, madeAt, schemaVersion } = options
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

  const savesAtom = Atom.make(0).pipe(Atom.keepAlive, Atom.withLabel(`stored-answer-saves:${kind}`))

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
    appAtomRegistry.update(savesAtom, (count) => count + 1)
  })

  /** Both times are the computer's: its clock and the phone's need not agree. */
  const isNewer = (news: Answer, known: Answer): boolean => {
    const [newsAt, knownAt] = [news, known].map((each) => Date.parse(madeAt(each) ?? ""))
    return !(newsAt! <= knownAt!)
  }

  return {
    answer,
    schemaVersion,
    save,
    /** Grows with each that is stored, for whoever reads them all. */
    savesAtom,

    /** For what did not come at a screen's own request. False when something newer is there. */
    saveNews: Effect.fnUntraced(function* (
      environmentId: EnvironmentId,
      cacheKey: string,
      news: Omit<ArrivedRow<Answer>, "cameAt" | "schemaVersion">
    ) {
      const known = yield* Effect.orElseSucceed(load(environmentId, cacheKey), Option.none)
      if (Option.isSome(known) && !isNewer(news.snapshot, known.value.snapshot)) return false
      yield* save(environmentId, cacheKey, news)
      appAtomRegistry.set(newsAtom(placeOf(environmentId, kind, cacheKey)), {
        ...news,
        schemaVersion,
        cameAt: nextMoment()
      })
      return true
    }),

    newsAtom: (environmentId: EnvironmentId, cacheKey: string) =>
      newsAtom(placeOf(environmentId, kind, cacheKey)) as Atom.Atom<ArrivedRow<Answer> | null>,

    /** What was known before the first question. */
    storedAtom: (environmentId: EnvironmentId, cacheKey: string) =>
      connectionAtomRuntime.atom(load(environmentId, cacheKey))
  }
}

export type StoredAnswer<Answer> = ReturnType<typeof defineStoredAnswer<Answer>>
