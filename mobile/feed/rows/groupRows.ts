import type { ThreadFeedActivity } from "../entries/feedActivity"
import type { ActivityGroupEntry } from "../entries/feedEntry"
import { once, sameAsBefore } from "../worklog/sameAsBefore"
import { agentSpawnSummary } from "./agentSpawnSummary"
import { runIcons } from "./runIcons"
import { isRequestStep, liveRunSummary, settledRunSummary } from "./runSummary"
import {
  type AgentSpawnRow,
  LIVE_ACTIVITY_ROW_ID,
  type ThreadFeedRow,
  type WorkToggleRow
} from "./threadFeedRow"
import { omitSupersededLifecycleMarkers, toolGroupSummaryKind } from "./toolGroups"

interface GroupMoment {
  /** True while the agent works on the turn of this group. */
  readonly isAtWork: boolean
  /** True if the agent's present work is shown in this group, because nothing stands below it. */
  readonly isTail: boolean
}

const isRunning = ({ lifecycleStatus }: ThreadFeedActivity) => lifecycleStatus === "inProgress"

/** A tool step without an outcome is noise, unless it may still get one, or the product itself has put it there. */
const isShown = (step: ThreadFeedActivity, { isAtWork }: GroupMoment) =>
  !(step.toolLike && step.status === "neutral") ||
  step.workEntry.veskora !== undefined ||
  step.workEntry.agentSpawn !== undefined ||
  (isAtWork && isRunning(step))

const isUnfinished = ({ lifecycleStatus, workEntry }: ThreadFeedActivity, { isAtWork }: GroupMoment) =>
  workEntry.veskora !== undefined &&
  (lifecycleStatus === "stopped" || (lifecycleStatus === "inProgress" && !isAtWork))

const workGroupId = ({ id, turnId, workEntry: { toolCallId } }: ThreadFeedActivity) =>
  toolCallId === undefined ? `work-group:${id}` : `work-group:tool:${turnId ?? "no-turn"}:${toolCallId}`

const workToggle = (
  run: ReadonlyArray<ThreadFeedActivity>,
  { createdAt, turnId }: ThreadFeedActivity,
  moment: GroupMoment
): WorkToggleRow => {
  const { isAtWork, isTail } = moment
  const mayRun = (step: ThreadFeedActivity) =>
    isRunning(step) ||
    (isTail &&
      step.lifecycleStatus === undefined &&
      (step.toolLike || step.workEntry.sourceActivityKind === "task.progress"))
  const current = isAtWork ? run.findLast(mayRun) : undefined
  const live = isTail || current !== undefined
  const focus = current ?? run.at(-1)!
  const shimmer = isTail && (current !== undefined || focus.status === "success")
  const steps = run.map((step) => ({
    ...step,
    live: step === focus && isAtWork && isRunning(step),
    unfinished: isUnfinished(step, moment)
  }))
  const groupId = workGroupId(run[0]!)
  return {
    type: "work-toggle",
    id: shimmer ? LIVE_ACTIVITY_ROW_ID : `${live ? "work-live" : "work-toggle"}:${groupId}`,
    createdAt,
    turnId,
    groupId,
    hiddenCount: steps.length,
    summary: live ? liveRunSummary(run, focus) : settledRunSummary(steps),
    summaryKind: toolGroupSummaryKind((live ? [focus] : run).map(({ workEntry }) => workEntry)),
    ...runIcons(run, focus, live),
    hasFailure: run.findLast((step) => step.toolLike && !isRequestStep(step))?.status === "failure",
    hasUnfinished: steps.some(({ unfinished }) => unfinished),
    live,
    shimmer,
    steps
  }
}

/** Steps are added to a group while earlier runs of it stay as they are. */
const runRowAt = (moment: GroupMoment) => {
  const rowOf = sameAsBefore((parts: ReadonlyArray<ThreadFeedActivity>) =>
    workToggle(parts.slice(0, -1), parts.at(-1)!, moment)
  )
  return (run: ReadonlyArray<ThreadFeedActivity>, { activities: [first] }: ActivityGroupEntry) =>
    rowOf([...run, first!])
}
const tailRow = runRowAt({ isAtWork: true, isTail: true })
const rowAtWork = runRowAt({ isAtWork: true, isTail: false })
const restingRow = runRowAt({ isAtWork: false, isTail: false })

const failedStepRow = once((step: ThreadFeedActivity): ActivityGroupEntry => {
  const { createdAt, id, turnId } = step
  return { type: "activity-group", id, createdAt, turnId, activities: [step] }
})

const closedAgentSpawnRow = once((step: ThreadFeedActivity): AgentSpawnRow => {
  const { createdAt, lifecycleStatus, turnId, workEntry } = step
  const agentSpawn = workEntry.agentSpawn!
  const id = `agent-spawn:${agentSpawn.workflowId ?? turnId ?? agentSpawn.agentTaskIds[0]}`
  return {
    type: "agent-spawn",
    id,
    createdAt,
    turnId,
    activity: step,
    expanded: false,
    summary: agentSpawnSummary(agentSpawn, lifecycleStatus)
  }
})
const openAgentSpawnRow = once((row: AgentSpawnRow): AgentSpawnRow => ({ ...row, expanded: true }))

const agentSpawnRow = (step: ThreadFeedActivity, expandedIds: ReadonlySet<string>): AgentSpawnRow => {
  const row = closedAgentSpawnRow(step)
  return expandedIds.has(row.id) ? openAgentSpawnRow(row) : row
}

/** Ordinary steps that stand together are one line; what failed and agents that were sent out stand for themselves. */
const appendActivityGroupRows = (
  group: ActivityGroupEntry,
  moment: GroupMoment,
  expandedIds: ReadonlySet<string>
): ReadonlyArray<ThreadFeedRow> => {
  const rows: Array<ThreadFeedRow> = []
  let run: Array<ThreadFeedActivity> = []
  const closeRun = (isTail: boolean) => {
    const rowOf = isTail ? tailRow : moment.isAtWork ? rowAtWork : restingRow
    if (run.length > 0) rows.push(rowOf(run, group))
    run = []
  }
  const shown = group.activities.filter((step) => isShown(step, moment))
  for (const step of omitSupersededLifecycleMarkers(shown, ({ workEntry }) => workEntry)) {
    const { workEntry } = step
    if (workEntry.agentSpawn === undefined && workEntry.tone !== "error") {
      run.push(step)
      continue
    }
    closeRun(false)
    rows.push(workEntry.agentSpawn === undefined ? failedStepRow(step) : agentSpawnRow(step, expandedIds))
  }
  closeRun(moment.isTail)
  return rows
}

interface MadeRows extends GroupMoment {
  readonly rows: ReadonlyArray<ThreadFeedRow>
}

const madeRows = new WeakMap<ActivityGroupEntry, MadeRows>()

/** The rows of a group. They are the same objects as before if nothing about the group has changed. */
export const activityGroupRows = (
  group: ActivityGroupEntry,
  moment: GroupMoment,
  expandedIds: ReadonlySet<string>
): ReadonlyArray<ThreadFeedRow> => {
  const made = madeRows.get(group)
  if (
    made?.isAtWork === moment.isAtWork &&
    made.isTail === moment.isTail &&
    made.rows.every((row) => row.type !== "agent-spawn" || row.expanded === expandedIds.has(row.id))
  ) {
    return made.rows
  }
  const rows = appendActivityGroupRows(group, moment, expandedIds)
  madeRows.set(group, { ...moment, rows })
  return rows
}
