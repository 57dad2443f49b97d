import { useAtomValue } from "@effect/atom-react/Hooks"
import { RegistryContext } from "@effect/atom-react/RegistryContext"
import { EnvironmentSupervisor } from "@quarnix/client-runtime/connection/supervisor"
import {
  type MethodInput,
  request,
  type RequestMethod,
  type RequestSuccess
} from "@quarnix/client-runtime/rpc/environmentRpc"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { squashAtomCommandFailure } from "@quarnix/client-runtime/state/commandResult"
import {
  createEnvironmentQueryAtomFamily,
  type EnvironmentInput,
  environmentRpcKey
} from "@quarnix/client-runtime/state/environmentCells"
import { reuseUnchanged } from "@quarnix/client-runtime/state/reuseUnchanged"
import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as DateTime from "effect/DateTime"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { useContext, useEffect, useMemo, useState } from "react"
import { UserFacingError } from "../theme/text/errorTexts"
import { useIsAppActive } from "../theme/time/useIsAppActive"
import { environmentCatalog } from "./environmentCatalog"
import { serverEnvironment } from "./environmentServers"
import { nextMoment } from "./moments"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"
import type { AnswerRow, ArrivedRow, StoredAnswer } from "./storedAnswer"

/** What is known of one computer: its last answer, from this session or from before. */
export interface Known<Answer> {
  readonly answer: Answer | null
  /** When this phone got the answer, in ISO 8601. */
  readonly fetchedAt: string | null
  /** The moment at which the phone asked for the answer. 0 for one from before the start. */
  readonly askedAt: number
  /** True if the computer has not answered over its present connection, so that the answer may be out of date. */
  readonly isFromCache: boolean
  readonly isAsking: boolean
  /** Why the last question failed. An older answer stays. */
  readonly error: unknown
  /** When the computer answered last, with an error too. In milliseconds since the epoch; 0 before. */
  readonly answeredAt: number
}

const NOTHING: Known<never> = {
  answer: null,
  fetchedAt: null,
  askedAt: 0,
  isFromCache: false,
  isAsking: false,
  error: null,
  answeredAt: 0
}

/**
 * A screen asks when it is built and again when it is seen, and its parts ask for the same. An answer that is no older than
 * this serves them all. `askAgain` asks in any case.
 */
export const JUST_NOW_MS = 1000

const isAnsweredJustNow = ({ answeredAt }: Known<unknown>) => Math.abs(Date.now() - answeredAt) < JUST_NOW_MS

const NOT_ASKED = AsyncResult.initial<never, never>()

/** What the computer has answered, and over which of its connections. */
interface AskedRow<Answer> extends ArrivedRow<Answer> {
  readonly connection: number
}

/**
 * The newer one of the computer's last answer and its last unasked news. Older news can arrive after an answer, because it
 * was still being stored when the answer came.
 */
const latest = <Answer>(
  asked: ArrivedRow<Answer> | null,
  news: ArrivedRow<Answer> | null,
  isNewer: StoredAnswer<Answer>["isNewer"]
): ArrivedRow<Answer> | null => {
  if (asked === null || news === null) return asked ?? news
  return news.cameAt > asked.cameAt && isNewer(news, asked) ? news : asked
}

interface CachedQueryOptions<Method extends RequestMethod, Answer> {
  readonly method: Method
  readonly stored: StoredAnswer<Answer>
  /** Whether a computer with these capabilities offers the method. If not, it is never asked. */
  readonly isOffered: (capabilities: ExecutionEnvironmentCapabilities) => boolean
  readonly cacheKey: (input: MethodInput<Method>, environmentId: EnvironmentId) => string
  /**
   * Why something is no answer to the question, in words for the user. It is then neither shown nor kept. Null for a good answer.
   */
  readonly refusalOf?: (answer: Answer, input: MethodInput<Method>) => string | null
}

/**
 * A question to a computer that shows its last known answer at once, after a restart and while the computer is away
 * too, and then the fresh one. Rows that cannot be read, and those of removed computers, look like none.
 */
export const createCachedQuery = <Method extends RequestMethod, Answer extends RequestSuccess<Method>>(
  options: CachedQueryOptions<Method, Answer>
) => {
  const { method, stored } = options
  const answeredAt = new Map<string, number>()

  const askedAtom = createEnvironmentQueryAtomFamily(connectionAtomRuntime, {
    label: `cached-query:${method}`,
    staleTimeMs: JUST_NOW_MS,
    execute: Effect.fnUntraced(function* (input: MethodInput<Method>) {
      const { state, target } = yield* EnvironmentSupervisor
      const { environmentId } = target
      const { generation: connection } = yield* SubscriptionRef.get(state)
      const askedAt = nextMoment()
      const noteAnswer = Effect.sync(() =>
        answeredAt.set(environmentRpcKey({ environmentId, input }), Date.now())
      )
      const snapshot = (yield* request(method, input).pipe(
        Effect.tap(noteAnswer),
        Effect.tapError(() => noteAnswer)
      )) as Answer
      const refusal = options.refusalOf?.(snapshot, input) ?? null
      if (refusal !== null) return yield* Effect.fail(new UserFacingError(refusal))
      const fetchedAt = DateTime.formatIso(yield* DateTime.now)
      const row: AskedRow<Answer> = {
        schemaVersion: stored.schemaVersion,
        fetchedAt,
        snapshot,
        askedAt,
        cameAt: nextMoment(),
        connection
      }
      // The answer is shown first, and then written down. If storing fails, it is asked for again next time.
      yield* Effect.sleep(0).pipe(
        Effect.andThen(stored.save(environmentId, options.cacheKey(input, environmentId), row)),
        Effect.ignore,
        Effect.forkDetach
      )
      return row
    })
  })

  const atoms = Atom.family((key: string) => {
    const [environmentId, input] = JSON.parse(key) as [EnvironmentId, MethodInput<Method>]
    const isPairedAtom = Atom.make((get) =>
      get(environmentCatalog.catalogValueAtom).entries.has(environmentId)
    )
    const isOfferedAtom = Atom.make((get) => {
      const config = get(serverEnvironment.configValueAtom(environmentId))
      return config !== null && options.isOffered(config.environment.capabilities)
    })
    const cacheKey = options.cacheKey(input, environmentId)
    const storedAtom = stored.storedAtom(environmentId, cacheKey)
    const newsAtom = stored.newsAtom(environmentId, cacheKey)
    const cell = askedAtom({ environmentId, input })
    /** Null while the computer is away. */
    const connectionAtom = Atom.make((get) => {
      const state = Option.getOrNull(AsyncResult.value(get(environmentCatalog.stateAtom(environmentId))))
      return state?.phase === "connected" ? state.generation : null
    })
    const askedResultAtom = Atom.make((get) => (get(isOfferedAtom) ? get(cell) : NOT_ASKED))
    const rowAtom = Atom.make((get): AnswerRow<Answer> | ArrivedRow<Answer> | null => {
      const fresh = Option.getOrNull(AsyncResult.value(get(askedResultAtom)))
      return (
        latest(fresh, get(newsAtom), stored.isNewer) ??
        Option.getOrNull(Option.flatten(AsyncResult.value(get(storedAtom))))
      )
    })
    // Most answers bring a new time and nothing else: what is drawn stays the same. To see that takes time, so it is
    // done when an answer has come, and not also whenever the computer is asked.
    const answerAtom = Atom.make((get): Answer | null => {
      const row = get(rowAtom)
      return row && reuseUnchanged(Option.getOrNull(get.self<Answer | null>()), row.snapshot)
    })
    const read = (get: Atom.AtomContext): Known<Answer> => {
      if (!get(isPairedAtom)) return NOTHING
      const asked = get(askedResultAtom)
      const row = get(rowAtom)
      return {
        answer: get(answerAtom),
        fetchedAt: row?.fetchedAt ?? null,
        askedAt: row?.askedAt ?? 0,
        // Once the computer has answered over its present connection, what is shown is that answer, or published since.
        isFromCache:
          row !== null && !(AsyncResult.isSuccess(asked) && asked.value.connection === get(connectionAtom)),
        isAsking: asked.waiting,
        error: AsyncResult.isFailure(asked) ? squashAtomCommandFailure(asked) : null,
        answeredAt: answeredAt.get(key) ?? 0
      }
    }
    return Atom.readable(read, (refresh) => refresh(cell)).pipe(
      Atom.withLabel(`cached-query:${method}:${key}`)
    )
  })

  return (target: EnvironmentInput<MethodInput<Method>>): Atom.Atom<Known<Answer>> =>
    atoms(environmentRpcKey(target))
}

/** Asks again, except where a question is under way or was answered a moment ago. */
export const askUnlessJustAnswered = (
  cells: ReadonlyArray<Atom.Atom<Known<unknown>>>,
  registry: AtomRegistry.AtomRegistry = appAtomRegistry
): void => {
  for (const cell of cells) {
    const known = registry.get(cell)
    if (!known.isAsking && !isAnsweredJustNow(known)) registry.refresh(cell)
  }
}

const REFRESH_MS = 60_000

const areSame = (a: ReadonlyArray<unknown>, b: ReadonlyArray<unknown>) =>
  a.length === b.length && a.every((item, position) => item === b[position])

/**
 * What is known of each of these computers. While somebody looks, they are asked at once and then every minute, or as
 * often as the screen wants.
 */
export const useKnown = <Answer>(
  wanted: ReadonlyArray<Atom.Atom<Known<Answer>>>,
  isSeen: boolean,
  everyMs = REFRESH_MS
): ReadonlyArray<Known<Answer>> => {
  const registry = useContext(RegistryContext)
  const isActive = useIsAppActive() && isSeen
  const [cells, setCells] = useState(wanted)
  if (!areSame(cells, wanted)) setCells(wanted)
  const known = useAtomValue(useMemo(() => Atom.make((get) => cells.map((cell) => get(cell))), [cells]))
  useEffect(() => {
    if (!isActive) return
    const ask = () => askUnlessJustAnswered(cells, registry)
    ask()
    const timer = setInterval(ask, everyMs)
    return () => clearInterval(timer)
  }, [registry, cells, isActive, everyMs])
  return known
}

/** Screens show that they are waiting. An answer that takes longer still arrives, without that sign. */
const LONGEST_WAIT = "8 seconds"

const whenAll = (
  cells: ReadonlyArray<Atom.Atom<Known<unknown>>>,
  isKnown: (known: Known<unknown>) => boolean
): Promise<void> => {
  const answered = cells.map((cell) =>
    AtomRegistry.toStream(appAtomRegistry, cell).pipe(Stream.takeUntil(isKnown), Stream.runDrain)
  )
  return Effect.runPromise(
    Effect.asVoid(Effect.timeoutOption(Effect.all(answered, { concurrency: "unbounded" }), LONGEST_WAIT))
  )
}

/** Asks at once, also where an answer is under way that was asked for earlier. Done when all have answered. */
export const askAgain = (cells: ReadonlyArray<Atom.Atom<Known<unknown>>>): Promise<void> => {
  const now = nextMoment()
  for (const cell of cells) appAtomRegistry.refresh(cell)
  return whenAll(cells, ({ askedAt, isAsking }) => askedAt > now || !isAsking)
}

/**
 * What the computer answers now. An answer that has just come is accepted, unless it was asked for before the moment `after`. Null if the
 * computer does not answer soon: an answer that is kept may be out of date.
 */
export const latestAnswer = async <Answer>(
  cell: Atom.Atom<Known<Answer>>,
  after?: number
): Promise<Answer | null> => {
  askUnlessJustAnswered([cell])
  await whenAll([cell], ({ isAsking }) => !isAsking)
  const { askedAt, isAsking, isFromCache } = appAtomRegistry.get(cell)
  if (after !== undefined && !isAsking && !isFromCache && askedAt <= after) await askAgain([cell])
  const known = appAtomRegistry.get(cell)
  return known.isAsking || known.isFromCache ? null : known.answer
}
