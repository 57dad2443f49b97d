import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { DEFAULT_IDLE_TTL_MS } from "@quarnix/client-runtime/state/environmentCells"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import * as Schema from "effect/Schema"
import { loadCachedRecord } from "../persistence/database/cachedRecord"
import type { CacheEntry } from "../persistence/database/cacheEntry"
import type { ClientCacheKind } from "../persistence/database/clientCacheKind"
import { MobileDatabase } from "../persistence/database/MobileDatabase"
import { nextMoment } from "./moments"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"

/**
 * The last answer that a computer has sent unasked. It stays in memory as long as an answer that was asked for before: a screen
 * that is opened then would show the older one.
 */
const newsAtom = Atom.family((key: string) =>
  Atom.make<ArrivedRow<unknown> | null>(null).pipe(
    Atom.setIdleTTL(DEFAULT_IDLE_TTL_MS),
    Atom.withLabel(`stored-answer-news:${key}`)
  )
)

const placeOf = (environmentId: EnvironmentId, kind: ClientCacheKind, cacheKey: string) =>
  JSON.stringify([environmentId, kind, cacheKey])

export interface StoredAnswerOptions<Answer> {
  /** The answer's own schema, which also reads stored rows. Decoded answers must be plain JSON: they are stored as they are. */
  readonly answer: Schema.ConstraintCodec<Answer, unknown>
  readonly kind: ClientCacheKind
  /** Grows with every change that makes older rows unreadable. */
  readonly schemaVersion: number
  /** When the computer made the answer, by its own clock. */
  readonly madeAt: (answer: Answer) => string | undefined
}

export interface AnswerRow<Answer> {
  readonly schemaVersion: number
  /** The time that the answer is from, in ISO 8601: when it came or, if it came sealed, when the computer sealed it. */
  readonly fetchedAt: string
  readonly snapshot: Answer
  /** The moment at which the answer was asked for. Absent if that was before this start. */
  readonly askedAt?: number
}

type TimedAnswer<Answer> = Pick<AnswerRow<Answer>, "fetchedAt" | "snapshot">

/**
 * A row that arrived in this run of the app, at the moment `cameAt`. It takes into account what this phone had done before
 * the moment `askedAt`: when the answer was asked for or, if it came unasked, when the computer made it.
 */
export interface ArrivedRow<Answer> extends AnswerRow<Answer> {
  readonly askedAt: number
  readonly cameAt: number
}

/** What a computer told without being asked, ready to be stored. */
export interface News extends CacheEntry {
  /** Shows the news on the screens that are open. */
  readonly tell: () => void
}

/** Stores all news in one step. That of a removed computer is not kept. */
export const saveNews = Effect.fnUntraced(function* (
  environmentId: EnvironmentId,
  news: ReadonlyArray<News>
) {
  const database = yield* MobileDatabase
  const registry = yield* EnvironmentRegistry
  yield* registry.whileRegistered(environmentId, database.saveCaches(environmentId, news))
  for (const { tell } of news) tell()
})

/** A kind of answer that outlasts the app. It comes from the computer itself, or sealed while that is away. */
export const defineStoredAnswer = <Answer>(options: StoredAnswerOptions<Answer>) => {
  const { answer, kind, madeAt, schemaVersion } = options
  /** Earlier versions stored some answers as `summary`, and no `fetchedAt` if the answer says when it was made. */
  const StoredRow = Schema.fromJsonString(
    Schema.toCodecJson(
      Schema.Struct({
        schemaVersion: Schema.Literal(schemaVersion),
        fetchedAt: Schema.optionalKey(Schema.String),
        snapshot: Schema.optionalKey(answer),
        summary: Schema.optionalKey(answer)
      })
    )
  )
  const rowOf = (stored: typeof StoredRow.Type): Option.Option<AnswerRow<Answer>> => {
    const snapshot = (stored.snapshot ?? stored.summary) as Answer | undefined
    const fetchedAt = stored.fetchedAt ?? (snapshot && madeAt(snapshot))
    return snapshot === undefined || fetchedAt === undefined
      ? Option.none()
      : Option.some({ schemaVersion, fetchedAt, snapshot })
  }
  /**
   * When the latest answers were asked for. The disk knows no moments, and a screen that is opened later in this run finds its
   * answer there.
   */
  const moments = new Map<string, Pick<ArrivedRow<Answer>, "askedAt" | "fetchedAt">>()

  const keepMoment = (
    place: string,
    { askedAt, fetchedAt }: Pick<ArrivedRow<Answer>, "askedAt" | "fetchedAt">
  ) => moments.set(place, { askedAt, fetchedAt })

  const load = (environmentId: EnvironmentId, cacheKey: string) =>
    Effect.map(loadCachedRecord(StoredRow, { environmentId, kind, cacheKey }), (stored) => {
      const moment = moments.get(placeOf(environmentId, kind, cacheKey))
      return Option.map(Option.flatMap(stored, rowOf), (row) =>
        moment?.fetchedAt === row.fetchedAt ? { ...row, ...moment } : row
      )
    })

  const savesAtom = Atom.make(0).pipe(Atom.keepAlive, Atom.withLabel(`stored-answer-saves:${kind}`))

  const countSave = () => appAtomRegistry.update(savesAtom, (count) => count + 1)

  /** A row is written whenever a computer answers, so not by its schema: what is stored is checked when it is read. */
  const encode = ({ fetchedAt, snapshot }: Omit<AnswerRow<Answer>, "schemaVersion">) =>
    JSON.stringify({ schemaVersion, fetchedAt, snapshot })

  const save = Effect.fnUntraced(function* (
    environmentId: EnvironmentId,
    cacheKey: string,
    row: Omit<ArrivedRow<Answer>, "cameAt" | "schemaVersion">
  ) {
    keepMoment(placeOf(environmentId, kind, cacheKey), row)
    const payload = encode(row)
    yield* saveNews(environmentId, [{ kind, cacheKey, schemaVersion, payload, tell: countSave }])
  })

  /**
   * Compares the times of the computer's clock, because that of the phone need not agree. Only news that does not say when it was
   * made is compared by when it came.
   */
  const isNewer = (news: TimedAnswer<Answer>, known: TimedAnswer<Answer>): boolean => {
    const isTimed = madeAt(news.snapshot) !== undefined
    const [newsAt, knownAt] = [news, known].map(({ fetchedAt, snapshot }) =>
      Date.parse(isTimed ? (madeAt(snapshot) ?? "") : fetchedAt)
    )
    return !(newsAt! <= knownAt!)
  }

  return {
    answer,
    schemaVersion,
    madeAt,
    isNewer,
    save,
    /** Counts what was stored, so that cells which read all of it know when to read again. */
    savesAtom,

    /** Prepares unasked news, to be stored by `saveNews`. Null if a newer answer is stored already. */
    newsOf: Effect.fnUntraced(function* (
      environmentId: EnvironmentId,
      cacheKey: string,
      news: Omit<ArrivedRow<Answer>, "cameAt" | "schemaVersion">
    ) {
      const known = yield* Effect.orElseSucceed(load(environmentId, cacheKey), Option.none)
      if (Option.isSome(known) && !isNewer(news, known.value)) return null
      const payload = encode(news)
      const tell = () => {
        countSave()
        const place = placeOf(environmentId, kind, cacheKey)
        keepMoment(place, news)
        appAtomRegistry.set(newsAtom(place), { ...news, schemaVersion, cameAt: nextMoment() })
      }
      return { kind, cacheKey, schemaVersion, payload, tell } satisfies News
    }),

    newsAtom: (environmentId: EnvironmentId, cacheKey: string) =>
      newsAtom(placeOf(environmentId, kind, cacheKey)) as Atom.Atom<ArrivedRow<Answer> | null>,

    /** The stored answer, for the time before the first question is answered. */
    storedAtom: (environmentId: EnvironmentId, cacheKey: string) =>
      connectionAtomRuntime.atom(load(environmentId, cacheKey))
  }
}

export type StoredAnswer<Answer> = ReturnType<typeof defineStoredAnswer<Answer>>
