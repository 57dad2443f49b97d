import type {
  OrchestrationMessage,
  OrchestrationProposedPlan,
  OrchestrationThreadActivity
} from "@quarnix/contracts/orchestration/threadContents"
import { once, sameAsBefore } from "../worklog/sameAsBefore"
import { deriveWorkLogEntries } from "../worklog/workLog"
import { type ThreadFeedActivity, toThreadFeedActivity } from "./feedActivity"
import type { ActivityGroupEntry, MessageEntry, ThreadFeedEntry } from "./feedEntry"
import type { KnownTurn } from "./ownQuestions"
import { isPlanSaidIn, planEntry } from "./proposedPlans"
import { inThreadOrder, isMessage, type Placed, type Step } from "./threadOrder"

/** A reply that has not said anything yet, or never will. */
export const isEmptyMessage = ({ attachments = [], text, veskora }: OrchestrationMessage): boolean =>
  text.trim() === "" && attachments.length === 0 && (veskora?.artifacts ?? []).length === 0

const messageEntry = once((message: OrchestrationMessage): MessageEntry => ({
  type: "message",
  id: message.id,
  createdAt: message.createdAt,
  message
}))

const entryWithPlan = once((message: OrchestrationMessage): MessageEntry => ({
  ...messageEntry(message),
  hasPlan: true
}))

const entryAmong =
  (plans: ReadonlyArray<OrchestrationProposedPlan> = []) =>
  (message: OrchestrationMessage): MessageEntry =>
    plans.some((plan) => isPlanSaidIn(message, plan)) ? entryWithPlan(message) : messageEntry(message)

const activityOf = once(toThreadFeedActivity)

const stepsOf = once((activities: ReadonlyArray<OrchestrationThreadActivity>) =>
  deriveWorkLogEntries(activities).map(activityOf)
)

const groupOf = sameAsBefore((activities: ReadonlyArray<ThreadFeedActivity>): ActivityGroupEntry => {
  const { createdAt, id, turnId } = activities[0]!
  return { type: "activity-group", id, createdAt, turnId, activities }
})

const isSameQuestion = (one: OrchestrationMessage, other: OrchestrationMessage): boolean => {
  const namesOf = ({ attachments = [] }: OrchestrationMessage) =>
    attachments.map(({ name }) => name).join("/")
  return one.text === other.text && namesOf(one) === namesOf(other)
}

/**
 * Questions that were asked again because nothing came of them. A conversation that the phone has answered brings them along
 * into its case, each with an answer that says nothing.
 */
const askedAgain = (
  messages: ReadonlyArray<OrchestrationMessage>,
  steps: ReadonlyArray<Step>
): ReadonlySet<OrchestrationMessage> => {
  const again = new Set<OrchestrationMessage>()
  let question: OrchestrationMessage | undefined
  let isUnanswered = false
  for (const message of messages) {
    if (message.role === "user") {
      if (isUnanswered && question && isSameQuestion(question, message)) again.add(question)
      question = message
      isUnanswered = false
    } else if (message.role === "assistant") {
      const hasSaidNothing = !message.streaming && isEmptyMessage(message)
      isUnanswered = hasSaidNothing && !steps.some(({ turnId }) => turnId === message.turnId)
      if (!isUnanswered) question = undefined
    }
  }
  return again
}

/** An agent that is to plan first may answer with a plan alone. Computers tell of it apart from the messages. */
const stepsWithPlans = ({ activities, messages, plans = [] }: FeedSource): ReadonlyArray<Step> =>
  plans.reduce<ReadonlyArray<Step>>((steps, plan) => {
    const isSaid = messages.some((message) => isPlanSaidIn(message, plan))
    const place = steps.findLastIndex((step) => step.createdAt <= plan.createdAt) + 1
    return isSaid ? steps : steps.toSpliced(place, 0, planEntry(plan))
  }, stepsOf(activities))

/** All messages and steps in order, without questions that had to be asked again. */
const toldIn = (
  source: FeedSource,
  isShown: (message: OrchestrationMessage) => boolean
): ReadonlyArray<Placed> => {
  const { messages, plans, turns = [] } = source
  const steps = stepsWithPlans(source)
  const repeated = askedAgain(messages, steps)
  const shown = messages.filter((message) => !repeated.has(message) && isShown(message))
  return inThreadOrder(shown.map(entryAmong(plans)), steps, turns)
}

/** All messages of a thread, with the plans among them. */
export const saidIn = (source: FeedSource): ReadonlyArray<OrchestrationMessage> =>
  toldIn(source, () => true).flatMap((placed) => (isMessage(placed) ? placed.message : []))

const isContextCompaction = ({ workEntry }: ThreadFeedActivity) =>
  workEntry.sourceActivityKind === "context-compaction"

/** Steps of the same turn that stand together become one group. */
const groupAdjacentActivities = (list: ReadonlyArray<Placed>): ReadonlyArray<ThreadFeedEntry> => {
  const feed: Array<ThreadFeedEntry> = []
  let open: Array<ThreadFeedActivity> = []
  const close = () => {
    if (open.length > 0) feed.push(groupOf(open))
    open = []
  }
  for (const placed of list) {
    if (isMessage(placed)) {
      close()
      feed.push(placed)
      continue
    }
    const isDivider = isContextCompaction(placed)
    if (isDivider || (open.length > 0 && open[0]!.turnId !== placed.turnId)) close()
    open.push(placed)
    if (isDivider) close()
  }
  close()
  return feed
}

export interface FeedSource {
  readonly messages: ReadonlyArray<OrchestrationMessage>
  readonly activities: ReadonlyArray<OrchestrationThreadActivity>
  readonly plans?: ReadonlyArray<OrchestrationProposedPlan>
  /** What is known of turns besides their messages and steps: some have neither. */
  readonly turns?: ReadonlyArray<KnownTurn>
}

const build = (source: FeedSource): ReadonlyArray<ThreadFeedEntry> => {
  // The computer passes an answer on to the agent as a message. The step that shows the answer stands for it.
  const passedOn = new Set<string>(
    stepsOf(source.activities).flatMap(({ workEntry: { questionAnswer } }) =>
      questionAnswer === undefined ? [] : [`async-answer:${questionAnswer.requestId}`]
    )
  )
  return groupAdjacentActivities(
    toldIn(
      source,
      (message) => message.role !== "system" && !isEmptyMessage(message) && !passedOn.has(message.id)
    )
  )
}

interface BuiltFeed extends Pick<FeedSource, "messages"> {
  readonly plans: FeedSource["plans"] | undefined
  readonly turns: FeedSource["turns"] | undefined
  readonly feed: ReadonlyArray<ThreadFeedEntry>
}

const builtFeeds = new WeakMap<ReadonlyArray<OrchestrationThreadActivity>, BuiltFeed>()

/**
 * The same feed with a grown answer in place of the old one. Null where anything else has changed. The answer need
 * not be the last entry: the user may have written to the agent meanwhile.
 */
const withGrownAnswer = (
  { feed, messages: before, plans = [] }: BuiltFeed,
  messages: BuiltFeed["messages"]
) => {
  if (before.length !== messages.length) return null
  const [grown, ...others] = messages.filter((message, place) => message !== before[place])
  if (grown?.role !== "assistant" || others.length > 0 || isEmptyMessage(grown)) return null
  const old = before[messages.lastIndexOf(grown)]!
  if (old.id !== grown.id || old.createdAt !== grown.createdAt || old.turnId !== grown.turnId) return null
  if (plans.some((plan) => isPlanSaidIn(old, plan) !== isPlanSaidIn(grown, plan))) return null
  const place = feed.findLastIndex((entry) => entry.type === "message" && entry.message === old)
  return place < 0 ? null : feed.with(place, entryAmong(plans)(grown))
}

/**
 * An entry whose message or steps are the same objects as before is the same object, too. Lists and messages are never
 * changed in place.
 */
export const buildThreadFeed = (source: FeedSource): ReadonlyArray<ThreadFeedEntry> => {
  const { activities, messages, plans, turns } = source
  const known = builtFeeds.get(activities)
  const built = known?.turns === turns && known?.plans === plans ? known : undefined
  if (built?.messages === messages) return built.feed
  const feed = (built && withGrownAnswer(built, messages)) ?? build(source)
  builtFeeds.set(activities, { messages, plans, turns, feed })
  return feed
}
