import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type {
  OrchestrationMessage,
  OrchestrationSession
} from "@quarnix/contracts/orchestration/threadContents"
import * as Predicate from "effect/Predicate"
import type { QueuedThreadMessage } from "../outbox/queue/queuedThreadMessage"
import { userFacingErrorText } from "../theme/errorTexts"
import { deriveThreadFeedSteps, type ThreadFeedActivity } from "./threadFeedSteps"

/** What the feed of a thread shows, in the order of time. */
export type ThreadFeedEntry =
  | {
      readonly type: "message"
      readonly id: string
      readonly createdAt: string
      readonly message: OrchestrationMessage
      /** It has not reached the thread yet. */
      readonly pendingMessage?: QueuedThreadMessage
      /** The computer has it, and will soon show it in the thread. */
      readonly acknowledged?: boolean
    }
  | {
      readonly type: "activity"
      readonly id: string
      readonly createdAt: string
      readonly turnId: string | null
      readonly activity: ThreadFeedActivity
    }

/** A reply that has not said anything yet, or never will. */
const isEmpty = ({ attachments = [], text, veskora }: OrchestrationMessage) =>
  text.trim() === "" && attachments.length === 0 && (veskora?.artifacts ?? []).length === 0

/**
 * A reply grows many times a second, and a list draws a row anew when its entry is another object. So the same message,
 * or the same step, is always the same entry.
 */
const entryOnce = <Content extends object>(make: (content: Content) => ThreadFeedEntry) => {
  const entries = new WeakMap<Content, ThreadFeedEntry>()
  return (content: Content): ThreadFeedEntry => {
    let entry = entries.get(content)
    if (entry === undefined) entries.set(content, (entry = make(content)))
    return entry
  }
}

const messageEntry = entryOnce((message: OrchestrationMessage) => ({
  type: "message",
  id: message.id,
  createdAt: message.createdAt,
  message
}))
const activityEntry = entryOnce((activity: ThreadFeedActivity) => {
  const { createdAt, id, turnId } = activity
  return { type: "activity", id, createdAt, turnId, activity }
})

/** Why the latest answer ends before its end. */
const brokenOffEntry = entryOnce(({ lastError, status, updatedAt }: OrchestrationSession) => {
  const hasFailed = status === "error"
  return {
    type: "activity",
    id: "broken-off",
    createdAt: updatedAt,
    turnId: null,
    activity: {
      id: "broken-off",
      createdAt: updatedAt,
      turnId: null,
      summary: userFacingErrorText(lastError, hasFailed ? "这次运行出错了。" : "运行已停止，回答不完整"),
      detail: null,
      status: hasFailed ? "failure" : "neutral"
    }
  }
})

type Thread = Pick<OrchestrationThread, "activities" | "latestTurn" | "messages" | "session">

const hasBrokenOff = ({ activities, latestTurn, session }: Thread) => {
  if (session?.status !== "error") return latestTurn?.state === "interrupted" && session?.status !== "running"
  // Some computers write the failure down as a step too.
  return !activities.some(
    ({ kind, payload, turnId }) =>
      kind === "runtime.error" &&
      (session.lastError === null
        ? turnId === latestTurn?.turnId
        : Predicate.isObject(payload) && payload["message"] === session.lastError)
  )
}

const times = new WeakMap<ThreadFeedEntry, number>()
const timeOf = (entry: ThreadFeedEntry) => {
  let time = times.get(entry)
  if (time === undefined) times.set(entry, (time = Date.parse(entry.createdAt)))
  return time
}

/** One list of several, by time. What says no time that can be read stays behind what stood before it in its own list. */
const inOrderOfTime = (
  lists: ReadonlyArray<ReadonlyArray<ThreadFeedEntry>>
): ReadonlyArray<ThreadFeedEntry> => {
  const timed = lists.flatMap((entries) => {
    let last = 0
    return entries.map((entry) => {
      const time = timeOf(entry)
      if (!Number.isNaN(time)) last = time
      return { entry, time: last }
    })
  })
  return timed.toSorted((a, b) => a.time - b.time).map(({ entry }) => entry)
}

export const buildThreadFeed = (thread: Thread): ReadonlyArray<ThreadFeedEntry> => {
  const { activities, messages, session } = thread
  const steps = deriveThreadFeedSteps(activities, session?.status === "running" ? session.activeTurnId : null)
  // The computer passes an answer on to the agent as a message. The step that shows the answer stands for it.
  const passedOn = new Set<string>(
    steps.flatMap(({ answeredRequestId }) =>
      answeredRequestId === undefined ? [] : [`async-answer:${answeredRequestId}`]
    )
  )
  const shown = messages.filter(
    (message) => message.role !== "system" && !isEmpty(message) && !passedOn.has(message.id)
  )
  // Of the same moment, messages come first.
  return inOrderOfTime([
    shown.map(messageEntry),
    steps.map(activityEntry),
    session !== null && hasBrokenOff(thread) ? [brokenOffEntry(session)] : []
  ])
}

const pendingEntry = (acknowledged: boolean) =>
  entryOnce((pendingMessage: QueuedThreadMessage) => {
    const { createdAt, messageId, text } = pendingMessage
    return {
      type: "message",
      id: messageId,
      createdAt,
      pendingMessage,
      ...(acknowledged && { acknowledged }),
      message: {
        id: messageId,
        role: "user",
        text,
        turnId: null,
        streaming: false,
        createdAt,
        updatedAt: createdAt
      }
    }
  })

const queuedEntry = pendingEntry(false)
const acknowledgedEntry = pendingEntry(true)

/** Puts what the thread does not hold yet at its end, whatever the clock of this phone says. Nothing stands there twice. */
export const withPendingMessages = (
  feed: ReadonlyArray<ThreadFeedEntry>,
  acknowledged: ReadonlyArray<QueuedThreadMessage>,
  queued: ReadonlyArray<QueuedThreadMessage>
): ReadonlyArray<ThreadFeedEntry> => {
  if (acknowledged.length === 0 && queued.length === 0) return feed
  const known = new Set(feed.map(({ id }) => id))
  const isNew = ({ messageId }: QueuedThreadMessage) => !known.has(messageId) && known.add(messageId)
  const waiting = queued.filter(isNew)
  return [...feed, ...acknowledged.filter(isNew).map(acknowledgedEntry), ...waiting.map(queuedEntry)]
}
