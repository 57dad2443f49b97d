import type { ToolActivityIcon, ToolActivitySurface } from "@quarnix/contracts/providers/toolActivity"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import type { ThreadFeedActivity } from "../entries/feedActivity"
import type { ActivityGroupEntry, MessageEntry } from "../entries/feedEntry"
import type { WorkEntryToolPresentation } from "../worklog/productTools"
import type { AgentSpawnSummary } from "./agentSpawnSummary"
import type { ToolGroupSummaryKind } from "./toolGroups"

/** The id of the row that shows what the agent is doing now, whatever kind of row that is. */
export const LIVE_ACTIVITY_ROW_ID = "live-activity-row"

export interface WorkGroupStep extends ThreadFeedActivity {
  /** True while the step is running. */
  readonly live: boolean
  /** True if the turn ended before this step did. */
  readonly unfinished: boolean
}

interface Row {
  /** Unique in the feed. */
  readonly id: string
  readonly createdAt: string
  readonly turnId: string | null
}

/** Ordinary steps on one line, to be opened one by one. */
export interface WorkToggleRow extends Row {
  readonly type: "work-toggle"
  /** Stays the same while the row turns from live to settled. */
  readonly groupId: string
  readonly hiddenCount: number
  readonly summary: string
  readonly summaryKind: ToolGroupSummaryKind
  readonly toolSurface?: ToolActivitySurface
  readonly toolIcon?: ToolActivityIcon
  readonly summaryToolIcon?: WorkEntryToolPresentation["icon"]
  readonly veskoraSymbol?: SymbolName
  readonly hasFailure: boolean
  readonly hasUnfinished: boolean
  readonly live: boolean
  /** True for the row that shows what the agent is doing now. */
  readonly shimmer: boolean
  readonly steps: ReadonlyArray<WorkGroupStep>
}

export interface AgentSpawnRow extends Row {
  readonly type: "agent-spawn"
  readonly activity: ThreadFeedActivity
  readonly expanded: boolean
  readonly summary: AgentSpawnSummary
}

/** Stands for everything in a finished turn except its first and last replies. */
export interface TurnFoldRow extends Row {
  readonly type: "turn-fold"
  readonly label: string
  readonly expanded: boolean
}

/** Says how a turn ended that did not end by itself. */
export interface TurnNoticeRow extends Row {
  readonly type: "turn-notice"
  readonly label: string
  readonly hasFailed: boolean
}

export interface ThinkingRow extends Row {
  readonly type: "thinking"
}

/** What a feed draws. An activity group is a divider, or one step that failed. */
export type ThreadFeedRow =
  | MessageEntry
  | ActivityGroupEntry
  | WorkToggleRow
  | AgentSpawnRow
  | TurnFoldRow
  | TurnNoticeRow
  | ThinkingRow
