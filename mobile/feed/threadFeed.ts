import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"
import { deriveThreadFeedSteps, type ThreadFeedActivity } from "./threadFeedSteps"

/** What the feed of a thread shows, in the order of time. */
export type ThreadFeedEntry =
  | {
      readonly type: "message"
      readonly id: string
      readonly createdAt: string
      readonly message: OrchestrationMessage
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

const times = new WeakMap<ThreadFeedEntry, number>()
const timeOf = (entry: ThreadFeedEntry) => {
  let time = times.get(entry)
  if (time === undefined) times.set(entry, (time = Date.parse(entry.createdAt)))
  return time
}

export const buildThreadFeed = (
  { activities, messages }: Pick<OrchestrationThread, "activities" | "messages">,
  /** The turn that is being worked on: what others left unfinished stays so. */
  activeTurnId: string | null = null
): ReadonlyArray<ThreadFeedEntry> => {
  const steps = deriveThreadFeedSteps(activities, activeTurnId)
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
  return [...shown.map(messageEntry), ...steps.map(activityEntry)].toSorted((a, b) => timeOf(a) - timeOf(b))
}
