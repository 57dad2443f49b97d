import type { ActivityGroupEntry, MessageEntry, ThreadFeedEntry } from "../entries/feedEntry"
import { heardAt, isQuestion, ownQuestions, type KnownTurn } from "../entries/ownQuestions"
import { formatDurationZh } from "../status/durationText"
import { once } from "../worklog/sameAsBefore"
import { failuresText } from "./runSummary"

/** How a turn ended that did not end by itself. */
export interface BrokenTurn extends KnownTurn {
  readonly state: "interrupted" | "error"
  /** Tells the user why the turn ended. Null if that is not known. */
  readonly reason: string | null
}

/** What is known of turns besides their messages and steps. */
export interface TurnTimes {
  /** The only turn for which the thread itself says when it began, and how it ended. */
  readonly latestTurn: KnownTurn | null
  /** Turns that broke off, by their ids. The latest turn can be among them. */
  readonly brokenTurns: ReadonlyMap<string, BrokenTurn>
}

/** The turn whose answer may still go on. */
export const unsettledTurnId = (turn: Pick<KnownTurn, "turnId" | "state" | "completedAt"> | null) =>
  turn !== null && (turn.completedAt === null || turn.state === "running") ? turn.turnId : null

export const isContextCompactionActivityGroup = ({ activities }: ActivityGroupEntry): boolean =>
  activities.length === 1 && activities[0]!.workEntry.sourceActivityKind === "context-compaction"

interface Turn {
  readonly turnId: string
  /** When the question that led to the turn was asked. */
  readonly askedAt: string | null
  readonly entries: Array<ThreadFeedEntry>
}

export interface TurnFold {
  readonly turnId: string
  readonly label: string
  /** The entries that are hidden while the fold is closed. The fold stands before the first of them. */
  readonly folded: ReadonlyArray<ThreadFeedEntry>
}

export interface TurnNotice {
  readonly turnId: string
  readonly label: string
  readonly hasFailed: boolean
  readonly createdAt: string
  /** The entry below which the notice stands. */
  readonly after: ThreadFeedEntry
}

interface TurnRows {
  readonly folds: ReadonlyArray<TurnFold>
  readonly notices: ReadonlyArray<TurnNotice>
}

const isAnswer = (entry: ThreadFeedEntry): entry is MessageEntry =>
  entry.type === "message" && entry.message.role === "assistant"

const turnIdOf = (entry: ThreadFeedEntry) =>
  entry.type === "message" ? (isAnswer(entry) ? entry.message.turnId : null) : entry.turnId

const turnsOf = (entries: ReadonlyArray<ThreadFeedEntry>): ReadonlyMap<string, Turn> => {
  const turns = new Map<string, Turn>()
  let askedAt: string | null = null
  for (const entry of entries) {
    if (entry.type === "message" && entry.message.role === "user") askedAt = heardAt(entry.message)
    const turnId = turnIdOf(entry)
    if (turnId === null) continue
    const turn = turns.get(turnId)
    if (turn !== undefined) {
      turn.entries.push(entry)
      continue
    }
    turns.set(turnId, { turnId, askedAt, entries: [entry] })
    askedAt = null
  }
  return turns
}

const endOf = (entry: ThreadFeedEntry) =>
  entry.type === "message" ? entry.message.updatedAt : entry.createdAt

/** No agent takes so long to begin: the question has waited on a phone without network. */
const WAITED_MS = 10 * 60_000

/** How long a turn took, in milliseconds. NaN if that is not known. */
const durationOf = ({ askedAt, entries }: Turn, known: KnownTurn | undefined): number => {
  if (known?.startedAt && known.completedAt) {
    return Math.max(0, Date.parse(known.completedAt) - Date.parse(known.startedAt))
  }
  const last = [entries.at(-1)!, entries.findLast(isAnswer)].flatMap((entry) => entry ?? [])
  const ends = last.map((entry) => Date.parse(endOf(entry))).filter((time) => !Number.isNaN(time))
  const first = Date.parse(entries[0]!.createdAt)
  const asked = Date.parse(askedAt ?? "")
  // The question's time is not used if it is much earlier, or if it is later, as the phone's clock may be ahead.
  const begin = asked < first && first - asked < WAITED_MS ? asked : first
  return ends.length === 0 ? Number.NaN : Math.max(0, Math.max(...ends) - begin)
}

const turnRunLabel = (turn: Turn, { brokenTurns, latestTurn }: TurnTimes): string => {
  const known = latestTurn?.turnId === turn.turnId ? latestTurn : brokenTurns.get(turn.turnId)
  const duration = durationOf(turn, known)
  const isStopped = known?.state === "interrupted" && !brokenTurns.get(turn.turnId)?.reason
  if (Number.isNaN(duration)) return isStopped ? "你停止了这次运行" : "已运行"
  const text = formatDurationZh(duration)
  const time = /^\d/.test(text) ? ` ${text}` : text
  return isStopped ? `你在${time}后停止了运行` : `运行了${time}`
}

const isOfProduct = once((entry: ThreadFeedEntry) =>
  entry.type === "message"
    ? entry.message.veskora !== undefined
    : entry.activities.some(({ workEntry }) => workEntry.veskora !== undefined)
)

const foldOf = (turn: Turn, times: TurnTimes): TurnFold | null => {
  const { entries, turnId } = turn
  // Turns of the product's own agent are never folded: its steps are easy to understand.
  if (entries.some(isOfProduct)) return null
  if (entries.some((entry) => entry.type === "message" && entry.message.streaming)) return null
  const answers = entries.filter(isAnswer)
  const kept = answers.filter(
    (answer, place) => place === 0 || place === answers.length - 1 || answer.hasPlan
  )
  const folded = entries.filter((entry) => !kept.includes(entry as MessageEntry))
  const isWorthIt = folded.some(
    (entry) => entry.type === "message" || !isContextCompactionActivityGroup(entry)
  )
  if (!isWorthIt) return null
  const steps = folded.flatMap((entry) => (entry.type === "message" ? [] : entry.activities))
  return { turnId, folded, label: [turnRunLabel(turn, times), ...failuresText(steps)].join(" · ") }
}

/** Whether a step already shows the failure. Some computers report one as a step, too. */
const saysItself = ({ entries }: Turn) =>
  entries.some(
    (entry) =>
      entry.type === "activity-group" &&
      entry.activities.some(({ workEntry }) => workEntry.sourceActivityKind === "runtime.error")
  )

/** All turns that the computer or this phone has told of, also those without a message or step. */
export const knownTurns = ({ brokenTurns, latestTurn }: TurnTimes): ReadonlyArray<KnownTurn> => [
  ...brokenTurns.values(),
  ...(latestTurn === null ? [] : [latestTurn])
]

/** Finds what a turn without a message or step stands below: its question, or for the latest turn the last entry. */
const questionsOfSilent = (
  times: TurnTimes,
  entries: ReadonlyArray<ThreadFeedEntry>
): ((turnId: string) => ThreadFeedEntry | undefined) => {
  const said = entries.filter((entry) => entry.type === "message")
  const steps = entries.filter((entry) => entry.type === "activity-group")
  const messages = said.map(({ message }) => message)
  const questions = ownQuestions(messages, steps, knownTurns(times))
  return (turnId) =>
    said[questions.get(turnId) ?? -1] ?? (turnId === times.latestTurn?.turnId ? entries.at(-1) : undefined)
}

const isOfNoTurn = (entry: ThreadFeedEntry): boolean =>
  entry.type === "message"
    ? entry.message.role === "user" && !isQuestion(entry.message)
    : entry.turnId === null

const isNextQuestion = (entry: ThreadFeedEntry): boolean =>
  entry.type === "message" && isQuestion(entry.message)

/** The entry below which the end of a turn is shown: the last one from `from` on for which `isAbove` holds. */
const lastAbove = (
  from: ThreadFeedEntry,
  entries: ReadonlyArray<ThreadFeedEntry>,
  isAbove: (entry: ThreadFeedEntry) => boolean
): ThreadFeedEntry => {
  let place = entries.indexOf(from)
  while (place + 1 < entries.length && isAbove(entries[place + 1]!)) place += 1
  return entries[place]!
}

export const deriveThreadFeedTurnRows = (
  entries: ReadonlyArray<ThreadFeedEntry>,
  times: TurnTimes
): TurnRows => {
  const turns = turnsOf(entries)
  const unsettled = unsettledTurnId(times.latestTurn)
  const folds = new Map(
    [...turns.values()].flatMap((turn) => {
      const fold = turn.turnId === unsettled ? null : foldOf(turn, times)
      return fold === null ? [] : [[turn.turnId, fold] as const]
    })
  )
  const broken = [...times.brokenTurns.values()]
  const questionOf = broken.every(({ turnId }) => turns.has(turnId))
    ? null
    : questionsOfSilent(times, entries)
  const notices = broken.flatMap((known): ReadonlyArray<TurnNotice> => {
    const { completedAt, reason, startedAt, state, turnId } = known
    const turn = turns.get(turnId)
    const last = turn?.entries.at(-1) ?? questionOf?.(turnId)
    if (turnId === unsettled || last === undefined) return []
    const begunAt = Date.parse(startedAt ?? completedAt ?? "")
    /** Something that an earlier try at the same question has left. */
    const isEarlierTry = (entry: ThreadFeedEntry) =>
      turn === undefined && !isNextQuestion(entry) && Date.parse(entry.createdAt) <= begunAt
    // What was said to an agent at work came before the end of its turn.
    const after = lastAbove(last, entries, (entry) => isOfNoTurn(entry) || isEarlierTry(entry))
    const hasFailed = state === "error"
    // The fold of a stopped turn already says that it was stopped. The fold of a failed turn hides the step that says why.
    const isFolded = folds.has(turnId)
    if (hasFailed ? turn && !isFolded && saysItself(turn) : reason === null && isFolded) return []
    const stopped = turn === undefined ? "你停止了这次运行" : turnRunLabel(turn, times)
    const label = reason ?? (hasFailed ? "这次运行出错了。" : stopped)
    return [{ turnId, label, hasFailed, after, createdAt: completedAt ?? after.createdAt }]
  })
  return { folds: [...folds.values()], notices }
}
