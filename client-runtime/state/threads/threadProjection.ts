import type { OrchestrationEvent } from "@quarnix/contracts/orchestration/orchestrationEvents"
import type {
  OrchestrationThread,
  OrchestrationThreadDetailPage,
  OrchestrationThreadDetailSnapshot
} from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type { OrchestrationThreadStreamItem } from "@quarnix/contracts/orchestration/orchestrationStreams"
import type { connectionProjectionPhase } from "../../connection/connectionState.ts"
import { reuseUnchanged, withFields } from "../reuseUnchanged.ts"
import { applyThreadDetailEvent } from "./applyThreadDetailEvent.ts"

// What one thread looks like to its readers, and every step by which that changes. Each step is one function of the
// projection: nothing can come between its parts.

/** Says that the thread holds only its newest turns. */
interface ThreadPageState {
  readonly beforeCursor: string | null
  readonly hasMore: boolean
  readonly loadingOlder: boolean
}

/**
 * - empty: nothing is known
 * - cached: known from before, and not being kept current
 * - synchronizing: being brought up to date
 * - live: follows the computer
 * - deleted: gone on the computer
 */
export interface EnvironmentThreadState {
  readonly data: OrchestrationThread | undefined
  readonly status: "empty" | "cached" | "synchronizing" | "live" | "deleted"
  /** Why it could not be synchronized, in the computer's words. */
  readonly error: string | undefined
  readonly page: ThreadPageState | undefined
}

export const EMPTY_ENVIRONMENT_THREAD_STATE: EnvironmentThreadState = Object.freeze({
  data: undefined,
  status: "empty",
  error: undefined,
  page: undefined
})

export const threadHasOlderTurns = ({ page }: EnvironmentThreadState): boolean => page?.hasMore === true

export interface ThreadProjection {
  readonly state: EnvironmentThreadState
  /** The sequence number of the last snapshot or event taken in. */
  readonly sequence: number
  /** The event after which the computer was last asked to go on. */
  readonly resumedAfter: number
  /** True if the computer will say when everything due has been sent. Until then, the thread counts as synchronizing. */
  readonly awaitsMarker: boolean
  /** Grows whenever history is replaced or rewritten. Earlier turns that were asked for before are then void. */
  readonly epoch: number
  /** Earlier turns that already contain events which have not arrived here yet. They are added once these are here. */
  readonly waitingPage: OrchestrationThreadDetailSnapshot | undefined
  /**
   * True if only a snapshot can make the thread right again. Until it comes, the thread may be shown, but it is not stored, and
   * the computer is not asked to go on from it.
   */
  readonly needsSnapshot: boolean
  /**
   * The thread as it was when all its messages last had their cards, up to an answer that was still being written. On a new
   * connection, messages come without cards until the computer has heard that the phone can show them. Undefined if turns may
   * be missing in it, or if only the newest are to stay.
   */
  readonly complete: EnvironmentThreadState | undefined
}

/** How many of the newest turns a long thread opens with. After a break, the computer sends at least as many. */
export const INITIAL_THREAD_USER_TURN_LIMIT = 10

/**
 * Leaves out an answer that is still being written, and all after it. If the user has said more meanwhile, the computer may
 * later send only the turns from those words on, and the answer before them would stay as short as it is now. An answer from
 * before the newest turns only seems to be written still, because nobody has said that it ended.
 */
const beforeGrowingAnswer = (state: EnvironmentThreadState): EnvironmentThreadState => {
  const { data } = state
  if (data === undefined) return state
  const { messages } = data
  const questions = messages.flatMap(({ role }, index) => (role === "user" ? [index] : []))
  const newest = questions.at(-INITIAL_THREAD_USER_TURN_LIMIT) ?? 0
  const end = messages.findIndex(({ streaming }, index) => streaming && index >= newest)
  return end < 0 ? state : { ...state, data: { ...data, messages: messages.slice(0, end) } }
}

export const threadProjection = (state: EnvironmentThreadState, sequence: number): ThreadProjection => ({
  state,
  sequence,
  resumedAfter: 0,
  awaitsMarker: false,
  epoch: 0,
  waitingPage: undefined,
  needsSnapshot: false,
  complete: beforeGrowingAnswer(state)
})

const restStatus = (data: OrchestrationThread | undefined) => (data === undefined ? "empty" : "cached")

const pageStateFromSnapshot = (
  page: OrchestrationThreadDetailPage | undefined
): ThreadPageState | undefined =>
  page && { beforeCursor: page.beforeCursor, hasMore: page.hasMore, loadingOlder: false }

/** A thread as the cache has it. */
export const stateFromCache = ({
  page,
  thread
}: Pick<OrchestrationThreadDetailSnapshot, "page" | "thread">): EnvironmentThreadState => ({
  data: thread,
  status: "cached",
  error: undefined,
  page: pageStateFromSnapshot(page)
})

/** A thread as it is opened again a moment after it was closed. */
export const cachedThreadState = ({
  data,
  page,
  status
}: EnvironmentThreadState): EnvironmentThreadState => ({
  data,
  status: status === "deleted" || (status === "live" && data !== undefined) ? status : restStatus(data),
  error: undefined,
  page: page && { ...page, loadingOlder: false }
})

const withState = (
  projection: ThreadProjection,
  changes: Partial<EnvironmentThreadState>
): ThreadProjection => withFields(projection, { state: withFields(projection.state, changes) })

const withLoadingOlder = (projection: ThreadProjection, loadingOlder: boolean): ThreadProjection => {
  const { page } = projection.state
  if (page === undefined || page.loadingOlder === loadingOlder) return projection
  return withState(projection, { page: { ...page, loadingOlder } })
}

/** Earlier turns that are still on their way belong to the old history, and are ignored from now on. */
const withNewHistory = (projection: ThreadProjection): ThreadProjection =>
  withLoadingOlder({ ...projection, epoch: projection.epoch + 1, waitingPage: undefined }, false)

export const afterPhase = (
  projection: ThreadProjection,
  phase: ReturnType<typeof connectionProjectionPhase>
): ThreadProjection => {
  const { data, error, status } = projection.state
  if (phase === "disconnected") {
    const lost = { ...projection, awaitsMarker: false }
    return status === "deleted" ? lost : withState(lost, { status: restStatus(data) })
  }
  // An error stays until the next subscription, which may do better.
  if (status === "deleted" || error !== undefined) return projection
  if (phase === "ready" && status === "live") return projection
  return withState(projection, { status: "synchronizing" })
}

export const afterSubscribing = (projection: ThreadProjection): ThreadProjection =>
  projection.state.status === "deleted"
    ? projection
    : withState(projection, { status: "synchronizing", error: undefined })

/**
 * A connection has ended on which the computer knew that the phone can show cards. All messages have theirs now, unless the
 * connection was lost before the snapshot with them came.
 */
export const afterConnectionWithCards = (projection: ThreadProjection): ThreadProjection =>
  projection.needsSnapshot ? projection : { ...projection, complete: beforeGrowingAnswer(projection.state) }

/**
 * A conversation of months would otherwise become ever longer, and the phone stalls while it writes a long one to its cache.
 * It becomes short again when it is opened. Later, the user may be reading far back.
 */
const MOST_MESSAGES_AT_OPENING = 120

export const isTooLongToOpen = ({ state }: ThreadProjection): boolean =>
  (state.data?.messages.length ?? 0) > MOST_MESSAGES_AT_OPENING

/** The next snapshot takes the place of everything, instead of being joined to earlier turns. */
export const withoutEarlierTurns = (projection: ThreadProjection): ThreadProjection =>
  withFields(projection, { complete: undefined })

/**
 * The state after subscribing at a computer that does not say when it has sent everything due: what is held counts as live at
 * once.
 */
export const afterSubscribingUnmarked = (projection: ThreadProjection): ThreadProjection =>
  projection.state.status === "deleted" || projection.state.data === undefined
    ? projection
    : withState(projection, { status: "live", error: undefined })

export const afterFailure = (projection: ThreadProjection, error: string): ThreadProjection => {
  const { data, status } = projection.state
  return withState(
    { ...projection, awaitsMarker: false },
    { error, status: status === "deleted" ? status : restStatus(data) }
  )
}

/** The computer no longer sends histories in parts: the part that is held would never become whole. */
export const withoutPartialHistory = (projection: ThreadProjection): ThreadProjection => {
  const { page, status } = projection.state
  if (page === undefined) return projection
  return withState(
    { ...withNewHistory(projection), sequence: 0, needsSnapshot: true },
    { data: undefined, page: undefined, status: status === "deleted" ? status : "empty" }
  )
}

const withThread = (projection: ThreadProjection, data: OrchestrationThread): ThreadProjection => {
  const current = projection.awaitsMarker ? "synchronizing" : "live"
  return withState(projection, {
    data,
    status: projection.state.error === undefined ? current : "cached"
  })
}

const afterDeletion = (projection: ThreadProjection): ThreadProjection => ({
  ...withNewHistory(projection),
  awaitsMarker: false,
  needsSnapshot: false,
  state: { data: undefined, status: "deleted", error: undefined, page: undefined }
})

/** The turns that were there before the newest ones. Undefined if some may be missing. */
const turnsBefore = ({ page, thread }: OrchestrationThreadDetailSnapshot, { complete }: ThreadProjection) => {
  const before = complete?.data
  if (before === undefined || page?.hasMore !== true) return undefined
  const start = before.messages.findIndex(({ id }) => id === thread.messages[0]?.id)
  if (start < 1) return undefined
  // If a later message is gone, more may be: the thread went back, or the computer to an older state.
  const sent = new Set(thread.messages.map(idOf))
  if (!before.messages.slice(start).every(({ id }) => sent.has(id))) return undefined
  return { page: complete?.page, turns: { ...before, messages: before.messages.slice(0, start) } }
}

/** Counts the questions of the user, because each turn begins with one. */
export const countTurns = ({ data }: Pick<EnvironmentThreadState, "data">): number =>
  data?.messages.filter(({ role }) => role === "user").length ?? 0

/**
 * How many of the newest turns the computer has to send anew, so that a user who reads an earlier one does not lose it: all
 * since the thread was complete, and the last one from then, to which they are joined.
 */
export const turnsToSendAgain = ({ complete, state }: ThreadProjection): number =>
  complete === undefined || complete.page?.beforeCursor !== state.page?.beforeCursor
    ? countTurns(state)
    : countTurns(state) - countTurns(complete) + 1

/** After each break, a thread is sent anew with its newest turns. A user who reads an earlier one must not lose it. */
const afterSnapshot = (
  projection: ThreadProjection,
  snapshot: OrchestrationThreadDetailSnapshot
): ThreadProjection => {
  const { page, snapshotSequence, thread } = snapshot
  const earlier = turnsBefore(snapshot, projection)
  const next = withThread(
    { ...withNewHistory(projection), sequence: snapshotSequence, needsSnapshot: false },
    reuseUnchanged(projection.state.data, earlier === undefined ? thread : withTurns(earlier.turns, thread))
  )
  return withState(next, {
    page:
      earlier === undefined
        ? pageStateFromSnapshot(page)
        : earlier.page && { ...earlier.page, loadingOlder: false }
  })
}

const afterEvent = (projection: ThreadProjection, event: OrchestrationEvent): ThreadProjection => {
  // The computer was set back to an older state, for example from a backup, and numbers its events from there. Until it
  // has caught up, new events would be taken for old ones.
  if (event.sequence < projection.resumedAfter) return withFields(projection, { needsSnapshot: true })
  if (event.sequence <= projection.sequence) return projection
  let next: ThreadProjection = { ...projection, sequence: event.sequence }
  const { data } = projection.state
  if (data === undefined) return event.type === "thread.deleted" ? afterDeletion(next) : next
  if (event.type === "thread.reverted") {
    // Which questions stay is found by counting them from the start of the thread.
    const isWhole = !threadHasOlderTurns(next.state)
    next = {
      ...withNewHistory(next),
      needsSnapshot: next.needsSnapshot || !isWhole,
      complete: undefined
    }
  }
  const change = applyThreadDetailEvent(data, event)
  if (change.kind === "deleted") return afterDeletion(next)
  if (change.kind === "updated") next = withThread(next, change.thread)
  return next.waitingPage === undefined ? next : withOlderPage(next, next.waitingPage)
}

export const afterItem = (
  projection: ThreadProjection,
  item: OrchestrationThreadStreamItem
): ThreadProjection => {
  switch (item.kind) {
    case "snapshot":
      return afterSnapshot(projection, item.snapshot)
    case "event":
      return afterEvent(projection, item.event)
    case "synchronized": {
      const { data, error, status } = projection.state
      const next = { ...projection, awaitsMarker: false }
      return data === undefined || error !== undefined || status === "deleted"
        ? next
        : withState(next, { status: "live" })
    }
  }
}

/** Where the next earlier turns begin, or undefined when none can be asked for now. */
export const olderTurnsCursor = ({ state: { page } }: ThreadProjection): string | undefined =>
  page?.hasMore === true && !page.loadingOlder ? (page.beforeCursor ?? undefined) : undefined

export const whileLoadingOlder = (projection: ThreadProjection): ThreadProjection =>
  withLoadingOlder(projection, true)

/** `epoch` is the one in which the turns were asked for; without a snapshot, there were none to be had. */
export const afterLoadingOlder = (
  projection: ThreadProjection,
  epoch: number,
  older: OrchestrationThreadDetailSnapshot | undefined
): ThreadProjection =>
  older === undefined || epoch !== projection.epoch
    ? withLoadingOlder(projection, false)
    : withOlderPage(projection, older)

/**
 * Puts earlier turns in front of the thread. If the computer read them later than what is held, they wait until its events
 * have caught up. Where both have an entry, the one that is held counts.
 */
const withOlderPage = (
  projection: ThreadProjection,
  older: OrchestrationThreadDetailSnapshot
): ThreadProjection => {
  if ((older.page?.threadSequence ?? 0) > projection.sequence) return { ...projection, waitingPage: older }
  const next = { ...projection, waitingPage: undefined }
  const { data } = projection.state
  if (data === undefined) return next
  return withState(next, { data: withTurns(older.thread, data), page: pageStateFromSnapshot(older.page) })
}

type Turns = Pick<OrchestrationThread, "messages" | "activities" | "proposedPlans" | "checkpoints">

const withTurns = (earlier: Turns, thread: OrchestrationThread): OrchestrationThread => ({
  ...thread,
  messages: inFront(earlier.messages, thread.messages, idOf),
  activities: inFront(earlier.activities, thread.activities, idOf),
  proposedPlans: inFront(earlier.proposedPlans, thread.proposedPlans, idOf),
  checkpoints: inFront(earlier.checkpoints, thread.checkpoints, ({ turnId }) => turnId)
})

const idOf = ({ id }: { readonly id: string }) => id

const inFront = <A>(older: ReadonlyArray<A>, held: ReadonlyArray<A>, nameOf: (entry: A) => string) => {
  const names = new Set(held.map(nameOf))
  return [...older.filter((entry) => !names.has(nameOf(entry))), ...held]
}
