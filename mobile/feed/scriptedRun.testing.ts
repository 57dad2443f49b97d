import type {
  OrchestrationMessage,
  OrchestrationProposedPlan,
  OrchestrationThreadActivity
} from "@quarnix/contracts/orchestration/threadContents"
import type { KnownTurn } from "./entries/ownQuestions"
import { buildThreadFeed, type FeedSource } from "./entries/threadFeed"
import { deriveThreadFeedPresentation, type ThreadFeedSituation } from "./rows/feedPresentation"
import type { ThreadFeedRow } from "./rows/threadFeedRow"
import { knownTurns } from "./rows/turnRows"

// What a thread reports in the course of a run, and what the user then sees of it, a line for each row.

export const at = (second: number) => new Date(Date.UTC(2026, 2, 1, 8, 0, second)).toISOString()

type Fields = Record<string, unknown>

export const message = (
  role: "user" | "assistant" | "system",
  text: string,
  second: number,
  more: Fields = {}
) =>
  ({
    id: text || `${role}-${second}`,
    role,
    text,
    turnId: role === "assistant" ? "t1" : null,
    streaming: false,
    createdAt: at(second),
    updatedAt: at(second),
    ...more
  }) as OrchestrationMessage

export const plan = (planMarkdown: string, second: number, turnId: string | null = "t1") =>
  ({
    id: planMarkdown,
    planMarkdown,
    turnId,
    createdAt: at(second),
    updatedAt: at(second)
  }) as OrchestrationProposedPlan

export const activity = (kind: string, second: number, payload: unknown = {}, more: Fields = {}) =>
  ({
    id: `${kind}@${second}`,
    kind,
    payload,
    tone: "tool",
    summary: kind,
    turnId: "t1",
    createdAt: at(second),
    ...more
  }) as OrchestrationThreadActivity

export const command = (line: string, second: number, more: Fields = {}) =>
  activity("tool.completed", second, {
    itemType: "command_execution",
    toolCallId: `call-${second}`,
    title: "Ran command",
    data: { item: { command: line } },
    ...more
  })

/** A step with a tool of the product. */
export const product = (toolName: string, label: string, second: number, more: Fields = {}) =>
  activity("tool.completed", second, {
    itemType: "dynamic_tool_call",
    toolCallId: `call-${second}`,
    title: label,
    veskora: { kind: "tool", toolName, label },
    ...more
  })

export const running: KnownTurn = { turnId: "t1", state: "running", startedAt: at(0), completedAt: null }

export const completed = (second: number): KnownTurn => ({
  turnId: "t1",
  state: "completed",
  startedAt: at(0),
  completedAt: at(second)
})

type Situation = Partial<FeedSource & ThreadFeedSituation>

export const rowsOf = ({ activities = [], messages = [], plans = [], ...situation }: Situation) => {
  const { brokenTurns = new Map(), latestTurn = null } = situation
  return deriveThreadFeedPresentation({
    feed: buildThreadFeed({ activities, messages, plans, turns: knownTurns({ brokenTurns, latestTurn }) }),
    activeWorkStartedAt: latestTurn?.state === "running" ? at(0) : null,
    expandedTurnIds: new Set(),
    expandedAgentSpawnIds: new Set(),
    ...situation,
    brokenTurns,
    latestTurn
  })
}

const lineOf = (row: ThreadFeedRow): string => {
  switch (row.type) {
    case "message":
      return `${row.message.role === "user" ? "我" : "答"}：${row.message.text}`
    case "activity-group":
      return `! ${row.activities.map(({ summary }) => summary).join()}`
    case "work-toggle": {
      const marks = [row.shimmer && "~", row.hasFailure && "×", row.hasUnfinished && "□"].filter(Boolean)
      return ["·", ...marks, row.summary].join(" ")
    }
    case "agent-spawn":
      return `* ${row.summary.title}，${row.summary.status}`
    case "turn-fold":
      return `${row.expanded ? "v" : ">"} ${row.label}`
    case "turn-notice":
      return `— ${row.label}`
    case "thinking":
      return "~ 思考中"
  }
}

export const linesOf = (situation: Situation): ReadonlyArray<string> => rowsOf(situation).map(lineOf)
