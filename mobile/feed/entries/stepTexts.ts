import { isFilled } from "@quarnix/shared/jsonFields"
import { collapsed } from "../worklog/collapsed"
import { resolveWorkEntryToolPresentation } from "../worklog/productTools"
import { chineseStepLabel } from "../worklog/stepLabels"
import type { AgentSpawn, AgentSpawnMember, ToolLifecycleStatus, WorkLogEntry } from "../worklog/workLogEntry"

const MEMBER_STATUS: Readonly<Record<ToolLifecycleStatus, string>> = {
  inProgress: "运行中",
  completed: "已完成",
  failed: "失败",
  declined: "失败",
  stopped: "已停止"
}

export const agentMemberStatus = ({ status = "inProgress" }: Pick<AgentSpawnMember, "status">): string =>
  MEMBER_STATUS[status]

/** The agents that were sent out, without the coordinator of a workflow, which only leads the others. */
export const subAgentsOf = ({
  agentTaskIds,
  agents,
  workflowId
}: AgentSpawn): ReadonlyArray<AgentSpawnMember> =>
  agents.filter((_, index) => agentTaskIds[index] !== workflowId)

const agentSpawnLabel = (agentSpawn: AgentSpawn): string => {
  const subAgents = subAgentsOf(agentSpawn)
  const count = (...wanted: ReadonlyArray<ToolLifecycleStatus>) =>
    subAgents.filter(({ status = "inProgress" }) => wanted.includes(status)).length
  const [running, failed, stopped] = [count("inProgress"), count("failed", "declined"), count("stopped")]
  const all = `${Math.max(1, subAgents.length)} 个子助手`
  if (running > 0) return `已启动 ${all} · ${running} 个运行中`
  const ending = failed > 0 ? `${failed} 个失败` : stopped > 0 ? `${stopped} 个已停止` : "已完成"
  return `已运行 ${all} · ${ending}`
}

const ENDED: ReadonlyArray<unknown> = ["completed", "failed", "declined", "stopped"]

/** The result of a step with one of the product's own tools, in the product's words. */
const productResult = ({
  detail,
  sourceActivityKind,
  toolLifecycleStatus,
  veskora
}: WorkLogEntry): string | null =>
  veskora?.kind === "tool" && sourceActivityKind === "tool.completed" && ENDED.includes(toolLifecycleStatus)
    ? detail?.trim() || null
    : null

const workEntryHeading = (entry: WorkLogEntry): string =>
  entry.agentSpawn
    ? agentSpawnLabel(entry.agentSpawn)
    : (resolveWorkEntryToolPresentation(entry)?.displayName ??
      chineseStepLabel(entry.toolTitle ?? entry.label))

const WAITING = "等待律师回答"

/** The heading of a question that has been answered. Null for any other step. */
const answeredTitle = (entry: WorkLogEntry): string | null => {
  const { sourceActivityKind, toolLifecycleStatus, veskora } = entry
  if (veskora?.toolName !== "user.ask_choice" || sourceActivityKind !== "tool.completed") return null
  const heading = workEntryHeading(entry)
  return toolLifecycleStatus === "completed" && heading.includes(WAITING)
    ? heading.replace(WAITING, "已回答")
    : null
}

export const workEntrySummary = (entry: WorkLogEntry): string => {
  const result = productResult(entry)
  return result === null ? workEntryHeading(entry) : collapsed(result)
}

const filesOf = ({ changedFiles, seenFiles = [] }: WorkLogEntry) => changedFiles ?? seenFiles

/** A step's command, else its result, else the files that it was about. */
export const workEntryPreview = (entry: WorkLogEntry): string | null => {
  const { command, detail } = entry
  const files = filesOf(entry)
  const [file] = files
  return command ?? detail ?? (files.length > 1 ? `${file} 等 ${files.length} 个文件` : file) ?? null
}

/** Removes the shell around a command, which older agents report as part of it. */
const withoutShell = (text: string) =>
  text.startsWith("/bin/zsh -lc ") ? text.slice("/bin/zsh -lc ".length).replace(/^["']|["']$/g, "") : text

/** The step's line in a list of steps. */
export const workEntryRowLabel = (entry: WorkLogEntry): string => {
  if (entry.agentSpawn) return agentSpawnLabel(entry.agentSpawn)
  if (entry.veskora) return answeredTitle(entry) ?? workEntrySummary(entry)
  const presentation = resolveWorkEntryToolPresentation(entry)
  if (presentation !== null) return presentation.displayName
  return collapsed(withoutShell(workEntryPreview(entry) ?? "")) || workEntryHeading(entry)
}

export const workEntryStepHeadline = (
  entry: WorkLogEntry
): { readonly title: string; readonly result: string | null } => {
  const result = productResult(entry)
  const answered = answeredTitle(entry)
  if (answered !== null) {
    return {
      title: answered,
      result: result === null || result.includes("已回答") ? null : collapsed(result)
    }
  }
  return result === null
    ? { title: workEntryRowLabel(entry), result: null }
    : { title: workEntryHeading(entry), result: collapsed(result) }
}

const agentLines = (agentSpawn: AgentSpawn) =>
  subAgentsOf(agentSpawn)
    .map((agent) => {
      const line = `${agent.title} · ${agentMemberStatus(agent)}`
      return agent.detail === undefined ? line : `${line}\n  ${agent.detail}`
    })
    .join("\n") || null

/** All that is known of a step, or null where that is no more than its label. */
export const workEntryFullDetail = (entry: WorkLogEntry): string | null => {
  const { agentSpawn, command, detail, itemType, rawCommand, toolData } = entry
  if (agentSpawn) return agentLines(agentSpawn)
  const result = productResult(entry)
  if (result !== null) {
    const answered = answeredTitle(entry)
    return answered !== null && result.includes("已回答")
      ? answered
      : `${answered ?? workEntryHeading(entry)}\n${result}`
  }
  const label = workEntryRowLabel(entry)
  const parts = new Set<string>()
  for (const part of [
    itemType === "mcp_tool_call" && toolData !== undefined
      ? `工具调用\n${JSON.stringify(toolData, null, 2)}`
      : "",
    (rawCommand ?? command ?? "").trim(),
    (detail ?? "").trim(),
    filesOf(entry).join("\n")
  ]) {
    if (part !== "" && (command !== undefined || part !== label)) parts.add(part)
  }
  return [...parts].join("\n\n") || null
}

export const workEntryCopyText = (entry: WorkLogEntry): string => {
  const detail = workEntryFullDetail(entry)
  if (detail !== null && productResult(entry) !== null) return detail
  const title = chineseStepLabel(entry.toolTitle ?? entry.label)
  const { command, rawCommand } = entry
  const lines =
    command === undefined
      ? [title, workEntryPreview(entry), detail]
      : [title, rawCommand === undefined || title === command.trim() ? null : command, detail ?? command]
  return [...new Set(lines.filter(isFilled))].join("\n")
}

/** Whether there is more to show of a step than its line. */
export const workEntryCanExpand = (entry: WorkLogEntry): boolean => {
  const { agentSpawn, command, detail, itemType, questionAnswer, toolData, veskora } = entry
  if (questionAnswer) return true
  if (agentSpawn) return subAgentsOf(agentSpawn).length > 0
  return (
    (itemType === "mcp_tool_call" && toolData !== undefined) ||
    [...filesOf(entry), command, detail].some(isFilled) ||
    (veskora?.webResults ?? []).length > 0
  )
}
