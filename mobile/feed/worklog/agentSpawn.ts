import type { AgentSpawnMember, ToolLifecycleStatus, WorkLogEntry } from "./workLogEntry"

// Agents that an agent sends out report one by one. The work log shows each dispatch as one step.

/** The key of the dispatch that a task belongs to. */
export const agentSpawnKey = ({ isWorkflowCoordinator, taskId = "", turnId }: WorkLogEntry): string => {
  const [workflow, member] = taskId.split(":wf:", 2)
  if (member !== undefined) return `wf:${workflow}`
  if (isWorkflowCoordinator === true) return `wf:${taskId}`
  return turnId === null ? `direct:task:${taskId}` : `direct:${turnId}`
}

const agentSpawnMember = (
  { createdAt, detail, label, toolLifecycleStatus: status, toolTitle }: WorkLogEntry,
  before?: AgentSpawnMember
): AgentSpawnMember => {
  const known = { status: status ?? before?.status, detail: detail ?? before?.detail }
  return {
    title: toolTitle ?? before?.title ?? label,
    ...(known.status !== undefined && { status: known.status }),
    ...(known.detail !== undefined && { detail: known.detail }),
    updatedAt: createdAt
  }
}

const isAtWork = ({ status }: AgentSpawnMember) => status === undefined || status === "inProgress"

const WORST_FIRST = ["failed", "declined", "stopped"] as const

const overallStatus = (agents: ReadonlyArray<AgentSpawnMember>): ToolLifecycleStatus =>
  agents.some(isAtWork)
    ? "inProgress"
    : (WORST_FIRST.find((status) => agents.some((agent) => agent.status === status)) ?? "completed")

const agentSpawnRow = (
  base: WorkLogEntry,
  workflowId: string | null,
  agentTaskIds: ReadonlyArray<string>,
  members: ReadonlyArray<AgentSpawnMember>
): WorkLogEntry => {
  const coordinator = workflowId === null ? undefined : members[agentTaskIds.indexOf(workflowId)]
  // When the coordinator has ended, so have the others, even if they did not report it.
  const ending = coordinator && !isAtWork(coordinator) ? coordinator.status : undefined
  const agents =
    ending === undefined
      ? members
      : members.map((member) => (isAtWork(member) ? { ...member, status: ending } : member))
  const { detail: _, ...entry } = base
  return {
    ...entry,
    toolLifecycleStatus: overallStatus(agents),
    agentSpawn: { workflowId, agentTaskIds, agents }
  }
}

export const beginAgentSpawn = (entry: WorkLogEntry): WorkLogEntry => {
  const key = agentSpawnKey(entry)
  const workflowId = key.startsWith("wf:") ? key.slice("wf:".length) : null
  return agentSpawnRow(entry, workflowId, [entry.taskId ?? ""], [agentSpawnMember(entry)])
}

export const mergeAgentSpawnEntries = (spawn: WorkLogEntry, entry: WorkLogEntry): WorkLogEntry => {
  const { agentTaskIds, agents, workflowId } = spawn.agentSpawn!
  const taskId = entry.taskId ?? ""
  const place = agentTaskIds.indexOf(taskId)
  return place < 0
    ? agentSpawnRow(spawn, workflowId, [...agentTaskIds, taskId], [...agents, agentSpawnMember(entry)])
    : agentSpawnRow(
        spawn,
        workflowId,
        agentTaskIds,
        agents.with(place, agentSpawnMember(entry, agents[place]))
      )
}
