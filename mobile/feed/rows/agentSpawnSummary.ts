import { agentMemberStatus, subAgentsOf } from "../entries/stepTexts"
import type { AgentSpawn, ToolLifecycleStatus } from "../worklog/workLogEntry"

export type AgentTone = "working" | "completed" | "failed" | "stopped"

export interface AgentMemberSummary {
  readonly title: string
  readonly status: string
  readonly tone: AgentTone
  readonly detail?: string
  readonly updatedAt: string
}

export interface AgentSpawnSummary {
  readonly title: string
  readonly status: string
  readonly tone: AgentTone
  readonly members: ReadonlyArray<AgentMemberSummary>
}

const TONE: Readonly<Record<ToolLifecycleStatus, AgentTone>> = {
  inProgress: "working",
  completed: "completed",
  failed: "failed",
  declined: "failed",
  stopped: "stopped"
}

/** The latest report of an agent at work, or else how many are at work. */
const workingStatus = (members: ReadonlyArray<AgentMemberSummary>): string => {
  const working = members.filter(({ tone }) => tone === "working")
  const latest = working
    .filter(({ detail }) => detail !== undefined)
    .reduce<AgentMemberSummary | undefined>(
      (last, member) => (last === undefined || member.updatedAt > last.updatedAt ? member : last),
      undefined
    )
  if (latest?.detail !== undefined) return latest.detail
  return members.length <= 1 ? "运行中" : `${working.length}/${members.length} 个运行中`
}

const endedStatus = (members: ReadonlyArray<AgentMemberSummary>, whole: AgentTone): string => {
  for (const [tone, text] of [
    ["failed", "失败"],
    ["stopped", "已停止"]
  ] as const) {
    const count = members.filter((member) => member.tone === tone).length
    if (whole === tone || count > 0) return members.length > 1 && count > 0 ? `${count} 个${text}` : text
  }
  return "已完成"
}

export const agentSpawnSummary = (
  agentSpawn: AgentSpawn,
  lifecycleStatus: ToolLifecycleStatus = "inProgress"
): AgentSpawnSummary => {
  const members = subAgentsOf(agentSpawn).map(({ status, ...agent }) => ({
    ...agent,
    status: agentMemberStatus(status === undefined ? {} : { status }),
    tone: TONE[status ?? "inProgress"]
  }))
  const tone = TONE[lifecycleStatus]
  const [first] = members
  return {
    title: first === undefined ? "子助手" : members.length === 1 ? first.title : `${members.length} 个子助手`,
    status: tone === "working" ? workingStatus(members) : endedStatus(members, tone),
    tone,
    members
  }
}
