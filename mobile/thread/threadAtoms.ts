import { AVAILABLE_CONNECTION_STATE } from "@quarnix/client-runtime/connection/connectionState"
import { presentConnectionState } from "@quarnix/client-runtime/connection/presentation"
import { compareDateTimeStrings } from "@quarnix/client-runtime/state/threads/compareDateTimeStrings"
import { threadFamily } from "@quarnix/client-runtime/state/threads/threadFamily"
import { threadHasOlderTurns } from "@quarnix/client-runtime/state/threads/threadProjection"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type * as Atom from "effect/reactivity/Atom"
import { environmentPresentations } from "../connection/computers/environments"
import { environmentThreadShells } from "../connection/environmentThreadShells"
import { projectThreadContentPresentation, type ThreadContentPresentation } from "../feed/contentPresentation"
import type { ThreadFeedEntry } from "../feed/entries/feedEntry"
import { heardAt } from "../feed/entries/ownQuestions"
import { withPendingMessages } from "../feed/entries/pendingMessages"
import { loadedPlans } from "../feed/entries/proposedPlans"
import { buildThreadFeed, type FeedSource } from "../feed/entries/threadFeed"
import { feedTurnOf, hasFailedToStart, tellingDecisions, withLatestTurn } from "../feed/marks/threadMarks"
import { threadMarksAtom } from "../feed/marks/threadMarksAtom"
import { threadMaterialCount } from "../feed/replies/chat/materialCount"
import { derivePendingRequests } from "../feed/requests/pendingRequests"
import { knownTurns } from "../feed/rows/turnRows"
import { acknowledgedThreadMessagesAtom } from "../outbox/delivery/deliveryCells"
import { environmentThreadDetails } from "../outbox/delivery/environmentThreadDetails"
import { type QueuedThreadMessage, queuedMessageThreadKey } from "../outbox/queue/queuedThreadMessage"
import { dispatchingMessageIdsAtom, queuedMessagesAtom } from "../outbox/queue/threadOutboxManager"
import { userFacingErrorText } from "../theme/text/errorTexts"
import { deriveActiveWorkStartedAt, isSessionRunning } from "./activeWork"
import { isCompacting, isCompactRequest } from "./compaction"
import { threadDraftKey } from "./composer/threadDraftAtoms"
import { threadCreationAtom } from "./creation/threadCreationAtom"

// What the parts of a thread's screen draw. Each part reads the cells that it needs, and hears of nothing else: a reply
// that grows draws only the feed anew.

const NONE: ReadonlyArray<QueuedThreadMessage> = []

const NOT_CONNECTED = presentConnectionState(AVAILABLE_CONNECTION_STATE)

const connectionOf = (get: Atom.AtomContext, { environmentId }: ScopedThreadRef) =>
  get(environmentPresentations.presentationAtom(environmentId))?.connection ?? NOT_CONNECTED

/** The list knows of a new turn while the thread itself is still loading. */
const workOf = (get: Atom.AtomContext, thread: ScopedThreadRef) =>
  get(environmentThreadDetails.detailAtom(thread)) ?? get(environmentThreadShells.threadShellAtom(thread))

export const threadSessionAtom = threadFamily(
  "work-session",
  (get, thread) => workOf(get, thread)?.session ?? null
)

export const activeWorkStartedAtAtom = threadFamily("active-work-started-at", (get, thread) => {
  const work = workOf(get, thread)
  return work && deriveActiveWorkStartedAt(work.latestTurn, work.session)
})

/** Whether the agent works, or is about to: with the first words after a break, it takes seconds to start. */
export const isAtWorkAtom = threadFamily(
  "at-work",
  (get, thread) =>
    isSessionRunning(get(threadSessionAtom(thread))) || get(activeWorkStartedAtAtom(thread)) !== null
)

/** Whether the agent makes room in its memory, as it was asked to. */
export const isCompactingAtom = threadFamily("compacting", (get, thread) => {
  const sending = get(dispatchingMessageIdsAtom)
  const queued = get(queuedMessagesAtom)[threadDraftKey(thread)] ?? NONE
  if (queued.some((message) => sending.has(message.messageId) && isCompactRequest(message))) return true
  const work = get(environmentThreadDetails.detailAtom(thread))
  return work !== null && isCompacting(work)
})

/** Whether the agent remembers anything that it could shorten. */
export const isCompactableAtom = threadFamily(
  "compactable",
  (get, thread) =>
    !get(isCompactingAtom(thread)) &&
    (get(earlierTurnsAtom(thread)) !== "none" ||
      get(environmentThreadDetails.messagesAtom(thread)).some(
        (message) => message.role === "user" && !isCompactRequest(message)
      ))
)

/** The turn that the agent is still at; its answer may go on. */
export const unsettledTurnIdAtom = threadFamily("unsettled-turn", (get, thread) => {
  const turn = workOf(get, thread)?.latestTurn ?? null
  return turn === null || (turn.completedAt !== null && turn.state !== "running") ? null : turn.turnId
})

export const threadContentAtom = threadFamily("content", (get, thread): ThreadContentPresentation => {
  // A thread that is still to be created has only its first message, and that is on the phone.
  if (get(threadCreationAtom(thread)) !== null) return { kind: "ready" }
  const { data, error, status } = get(environmentThreadDetails.stateAtom(thread))
  return projectThreadContentPresentation({
    hasDetail: data !== undefined,
    detailDeleted: status === "deleted",
    detailError:
      error === undefined ? null : userFacingErrorText(error, "电脑没有返回这条会话，请稍后重试。"),
    connection: connectionOf(get, thread)
  })
})

/** Whether what is shown follows the computer, or was only true once. */
export const isThreadFollowedAtom = threadFamily(
  "followed",
  (get, thread) =>
    connectionOf(get, thread).phase === "connected" &&
    get(environmentThreadDetails.statusAtom(thread)) !== "cached"
)

/** Whether there are turns before the newest ones, with which a long thread opens. */
export const earlierTurnsAtom = threadFamily("earlier-turns", (get, thread) => {
  const state = get(environmentThreadDetails.stateAtom(thread))
  if (!threadHasOlderTurns(state)) return "none"
  return state.page?.loadingOlder === true ? "loading" : "there"
})

/** On how many files the conversation rests. */
export const materialCountAtom = threadFamily("material-count", (get, thread) =>
  threadMaterialCount(get(environmentThreadDetails.messagesAtom(thread)))
)

/** The thread in its list, if that has heard of it since the phone's copy was made. Null while the thread is followed. */
const listedSinceAtom = threadFamily("listed-since", (get, thread) => {
  const { data, status } = get(environmentThreadDetails.stateAtom(thread))
  const listed = get(environmentThreadShells.threadShellAtom(thread))
  const isNewer = data && listed && compareDateTimeStrings(listed.updatedAt, data.updatedAt) > 0
  return isNewer && status !== "live" ? listed : null
})

/** What the agent waits for. A copy of the thread may still have what was answered on another device since. */
export const pendingRequestsAtom = threadFamily("pending-requests", (get, thread) => {
  const known = derivePendingRequests(get(environmentThreadDetails.activitiesAtom(thread)))
  const since = get(listedSinceAtom(thread))
  return {
    approvals: since?.hasPendingApprovals === false ? [] : known.approvals,
    userInputs: since?.hasPendingUserInput === false ? [] : known.userInputs
  }
})

/** Messages that were sent and are not in the thread yet. A new task's own first message is not among them. */
export const queuedThreadMessagesAtom = threadFamily("queued-messages", (get, thread) =>
  (get(queuedMessagesAtom)[threadDraftKey(thread)] ?? NONE).filter(({ creation }) => creation === undefined)
)

/** Messages that the computer has taken, and the thread does not show yet. */
export const acknowledgedMessagesAtom = threadFamily("acknowledged-messages", (get, thread) =>
  get(acknowledgedThreadMessagesAtom).filter(
    (message) => queuedMessageThreadKey(message) === threadDraftKey(thread)
  )
)

/** Acknowledged messages that the thread shows by now. */
export const arrivedMessagesAtom = threadFamily("arrived-messages", (get, thread) => {
  const acknowledged = get(acknowledgedMessagesAtom(thread))
  if (acknowledged.length === 0) return NONE
  const known = new Set(get(environmentThreadDetails.messagesAtom(thread)).map(({ id }) => id))
  return acknowledged.filter(({ messageId }) => known.has(messageId))
})

/** The latest turn as the computer tells it. */
export const toldTurnAtom = threadFamily(
  "told-turn",
  (get, thread) => workOf(get, thread)?.latestTurn ?? null
)

/** Whether the agent could not even start at the question after a turn that had failed. */
export const hasFailedToStartAtom = threadFamily("failed-to-start", (get, thread) => {
  const turn = get(toldTurnAtom(thread))
  const session = get(threadSessionAtom(thread))
  if (turn?.state !== "error" || session?.status !== "error") return false
  const messages = get(environmentThreadDetails.messagesAtom(thread))
  const activities = get(environmentThreadDetails.activitiesAtom(thread))
  return hasFailedToStart(turn, session, { activities, messages }, get(threadMarksAtom(thread)))
})

/** The turn that the agent is at, or was at last. */
export const latestTurnAtom = threadFamily("latest-turn", (get, thread) =>
  feedTurnOf(get(toldTurnAtom(thread)), get(threadSessionAtom(thread)), get(hasFailedToStartAtom(thread)))
)

/** When the part of a long thread begins that is on the phone. Null if all of it is. */
const loadedSinceAtom = threadFamily("loaded-since", (get, thread) => {
  const [first] = get(environmentThreadDetails.messagesAtom(thread))
  return first === undefined || get(earlierTurnsAtom(thread)) === "none" ? null : heardAt(first)
})

/** All turns that broke off, as far as this phone knows. */
export const brokenTurnsAtom = threadFamily("broken-turns", (get, thread) => {
  const marks = get(threadMarksAtom(thread))
  const since = Date.parse(get(loadedSinceAtom(thread)) ?? "")
  const { brokenTurns } = withLatestTurn(
    marks,
    get(toldTurnAtom(thread)),
    get(threadSessionAtom(thread)),
    get(hasFailedToStartAtom(thread))
  )
  const loaded = brokenTurns.filter(({ completedAt }) => !(Date.parse(completedAt ?? "") < since))
  return new Map(loaded.map((turn) => [turn.turnId, turn]))
})

const knownTurnsAtom = threadFamily("known-turns", (get, thread) =>
  knownTurns({ brokenTurns: get(brokenTurnsAtom(thread)), latestTurn: get(latestTurnAtom(thread)) })
)

const plansAtom = threadFamily("plans", (get, thread) => {
  const plans = get(environmentThreadDetails.proposedPlansAtom(thread))
  const since = get(loadedSinceAtom(thread))
  return since === null
    ? plans
    : loadedPlans(plans, get(environmentThreadDetails.activitiesAtom(thread)), since)
})

/** All that the computer has told of a conversation. */
export const feedSourceAtom = threadFamily("feed-source", (get, thread): FeedSource => {
  const activities = get(environmentThreadDetails.activitiesAtom(thread))
  return {
    messages: get(environmentThreadDetails.messagesAtom(thread)),
    activities: tellingDecisions(activities, get(threadMarksAtom(thread))),
    plans: get(plansAtom(thread)),
    turns: get(knownTurnsAtom(thread))
  }
})

export const threadFeedAtom = threadFamily("feed", (get, thread): ReadonlyArray<ThreadFeedEntry> => {
  const feed = buildThreadFeed(get(feedSourceAtom(thread)))
  const creation = get(threadCreationAtom(thread))
  return withPendingMessages(
    feed,
    [...(creation === null ? NONE : [creation.message]), ...get(acknowledgedMessagesAtom(thread))],
    get(queuedThreadMessagesAtom(thread))
  )
})
