import type { QuickTurnCitation, QuickTurnStep } from "@quarnix/contracts/ai/quickConversation"
import { EventId, MessageId, TurnId } from "@quarnix/contracts/identifiers"
import type { VeskoraMessageCitation } from "@quarnix/contracts/orchestration/messageMeta"
import type {
  OrchestrationMessage,
  OrchestrationThreadActivity
} from "@quarnix/contracts/orchestration/threadContents"
import type { ThreadFeedEntry } from "../../feed/entries/feedEntry"
import { buildThreadFeed } from "../../feed/entries/threadFeed"
import { once, sameAsBefore } from "../../feed/worklog/sameAsBefore"
import type { QuickStoredTurn } from "../store/quickConversations"
import { STEP_FAILED, STEP_UNDER_WAY } from "../tools/toolSteps"

// Quick conversations are drawn as those with an agent are, out of the same records. A turn's question stands first, its
// steps a millisecond apart after it, and the answer behind them. A piece of an answer makes one new record.

type Step = QuickTurnStep
type Turn = QuickStoredTurn["turn"]

const TOOLS: Readonly<Partial<Record<Step["kind"], readonly [name: string, label: string]>>> = {
  web_search: ["web.search", "联网搜索"],
  law_search: ["law.search_article", "检索法律资料"],
  law_article: ["law.get_article", "获取法条全文"]
}

/** The tool's own status, by the status in the work log. */
const STATUSES = {
  inProgress: "executing",
  failed: "failed",
  completed: "succeeded"
} as const

const stepStatus = ({ detail }: Step, isRunning: boolean): keyof typeof STATUSES => {
  if (isRunning && detail === STEP_UNDER_WAY) return "inProgress"
  return detail === STEP_FAILED || detail === "执行失败" ? "failed" : "completed"
}

const after = ({ createdAt }: Turn["user"], milliseconds: number): string =>
  new Date(Date.parse(createdAt) + milliseconds).toISOString()

const activityOf = (
  step: Step,
  index: number,
  { id, user }: Turn,
  isRunning: boolean
): OrchestrationThreadActivity => {
  const { detail, kind, title } = step
  const status = stepStatus(step, isRunning)
  const [toolName, label] = TOOLS[kind] ?? ["quick.other", title]
  const toolCallId = `${id}:step:${index}`
  return {
    id: EventId.make(`${toolCallId}:${status}`),
    tone: status === "failed" ? "error" : "tool",
    kind: status === "inProgress" ? "tool.updated" : "tool.completed",
    summary: title,
    turnId: TurnId.make(id),
    createdAt: after(user, index + 1),
    payload: {
      itemType: "dynamic_tool_call",
      toolCallId,
      status,
      title,
      ...(detail && { detail }),
      veskora: { v: 1, kind: "tool", toolName, label, status: STATUSES[status] }
    }
  }
}

const quickTurnCitations = (
  citations: ReadonlyArray<QuickTurnCitation>
): ReadonlyArray<VeskoraMessageCitation> =>
  citations.map(({ marker, title, url = "" }) => ({
    marker,
    sourceId: url.trim() || `quick:${title}`,
    label: title
  }))

const questionOf = ({ id, user }: Turn): OrchestrationMessage => ({
  id: MessageId.make(`${id}:user`),
  role: "user",
  text: user.text,
  attachments: [],
  turnId: TurnId.make(id),
  streaming: false,
  createdAt: user.createdAt,
  updatedAt: user.createdAt
})

const answerOf = ({ status, turn }: QuickStoredTurn): ReadonlyArray<OrchestrationMessage> => {
  const { answer, citations = [], id, steps, user } = turn
  const isRunning = status === "running"
  if (answer.text === "" && !isRunning) return []
  const time = isRunning ? after(user, steps.length + 1) : answer.completedAt || user.createdAt
  return [
    {
      id: MessageId.make(`${id}:assistant`),
      role: "assistant",
      text: answer.text,
      turnId: TurnId.make(id),
      streaming: isRunning,
      createdAt: time,
      updatedAt: time,
      ...(!isRunning && citations.length > 0 && { veskora: { citations: quickTurnCitations(citations) } })
    }
  ]
}

/**
 * Caches what is made from a part of a turn. While an answer grows, its other parts stay the same objects, and so do the results.
 */
const madeOf = <Made>(partOf: (turn: Turn) => object, make: (turn: Turn) => Made) => {
  const made = new WeakMap<object, { readonly value: Made }>()
  return (turn: Turn): Made => {
    const part = partOf(turn)
    const known = made.get(part) ?? { value: make(turn) }
    made.set(part, known)
    return known.value
  }
}

const question = madeOf(({ user }) => user, questionOf)

const stepsWhile = (isRunning: boolean) =>
  madeOf(
    ({ steps }) => steps,
    (turn) => turn.steps.map((step, index) => activityOf(step, index, turn, isRunning))
  )
const stepsUnderWay = stepsWhile(true)
const stepsAtTheEnd = stepsWhile(false)

const answers = once(answerOf)

const activitiesOf = sameAsBefore((lists: ReadonlyArray<ReadonlyArray<OrchestrationThreadActivity>>) =>
  lists.flat()
)

/** The turns in their order, as the thread's feed draws them. */
export const buildQuickChatFeed = (turns: ReadonlyArray<QuickStoredTurn>): ReadonlyArray<ThreadFeedEntry> =>
  buildThreadFeed({
    messages: turns.flatMap((stored) => [question(stored.turn), ...answers(stored)]),
    activities: activitiesOf(
      turns.map(({ status, turn }) => (status === "running" ? stepsUnderWay : stepsAtTheEnd)(turn))
    )
  })

/** The stored turns with the one that is being answered as it is right now. */
export const mergeQuickTurns = (
  stored: ReadonlyArray<QuickStoredTurn>,
  live: QuickStoredTurn | undefined
): ReadonlyArray<QuickStoredTurn> => {
  if (live === undefined) return stored
  const place = stored.findIndex(({ turn }) => turn.id === live.turn.id)
  return place < 0 ? [...stored, live] : stored.with(place, live)
}
