import type { ThreadFeedActivity } from "../entries/feedActivity"
import { AWAITS_APPROVAL } from "../worklog/approvalFolding"
import { commandProgramName } from "../worklog/commandLine"
import { resolveWorkEntryToolPresentation } from "../worklog/productTools"
import { getQuestionAnswerPreview, hasQuestionAnswer } from "../worklog/questionAnswers"
import { liveActivityToolStatus } from "../worklog/toolOutcome"
import type { ToolLifecycleStatus, WorkLogEntry } from "../worklog/workLogEntry"
import type { WorkGroupStep } from "./threadFeedRow"
import { summarizeToolGroup, toolGroupAction } from "./toolGroups"

// The one line that stands for a run of steps.

const LONGEST_ANSWER = 40

const isQuestion = ({ sourceActivityKind: kind }: WorkLogEntry) => kind.startsWith("user-input.")
export const isApproval = ({ sourceActivityKind: kind }: WorkLogEntry) => kind.startsWith("approval.")

/** Whether a step asks the user for something. Such a step belongs to the work around it. */
export const isRequestStep = ({ workEntry }: ThreadFeedActivity): boolean =>
  isQuestion(workEntry) || isApproval(workEntry)

export const isProductToolStep = ({ workEntry }: ThreadFeedActivity): boolean =>
  workEntry.veskora?.kind === "tool" &&
  (workEntry.sourceActivityKind === "tool.updated" || workEntry.sourceActivityKind === "tool.completed")

const waitingText = ({ label, questionAnswer }: WorkLogEntry): string | null => {
  if (questionAnswer === undefined || label !== "等待回答" || hasQuestionAnswer(questionAnswer)) return null
  const count = Object.keys(questionAnswer.questionTextById ?? {}).length
  return count > 0 ? `等待你回答 ${count} 个问题` : "等待你回答"
}

const LIVE_VERB: Readonly<Record<ToolLifecycleStatus, string>> = {
  inProgress: "正在运行",
  completed: "已运行",
  failed: "失败",
  declined: "已拒绝",
  stopped: "已停止"
}

export const liveRunSummary = (
  steps: ReadonlyArray<ThreadFeedActivity>,
  focus: ThreadFeedActivity
): string => {
  const { lifecycleStatus, workEntry } = focus
  const waiting = steps.findLast((step) => waitingText(step.workEntry) !== null)
  if (waiting !== undefined && (waiting === focus || workEntry.veskora?.toolName === "user.ask_choice")) {
    return waitingText(waiting.workEntry)!
  }
  if (workEntry.veskora !== undefined || isApproval(workEntry)) return focus.summary
  const status = liveActivityToolStatus(lifecycleStatus, true)
  const presentation = resolveWorkEntryToolPresentation(workEntry, status)
  if (presentation !== null) return presentation.displayName
  const command = workEntry.command?.trim()
  if (command) return `${LIVE_VERB[status]} ${commandProgramName(command) ?? "命令"}`
  return focus.detail ?? focus.summary
}

const singleStepSummary = ({ status, summary, toolLike, workEntry }: ThreadFeedActivity): string | null => {
  if (isApproval(workEntry)) return summary
  if (!toolLike) return workEntry.label
  if (toolGroupAction(workEntry) === "edit" && status !== "failure") return null
  const presentation = resolveWorkEntryToolPresentation(workEntry, "completed")
  return presentation?.displayName ?? (workEntry.command?.trim() || summary)
}

const answerSummary = (steps: ReadonlyArray<ThreadFeedActivity>): string | null => {
  const entry = steps.findLast(({ workEntry }) => workEntry.questionAnswer !== undefined)?.workEntry
  if (entry?.questionAnswer === undefined) return null
  if (!hasQuestionAnswer(entry.questionAnswer)) return waitingText(entry)
  const preview = Array.from(getQuestionAnswerPreview(entry.questionAnswer))
  if (preview.length === 0) return "已回答"
  const cut = preview.length > LONGEST_ANSWER
  return `已回答：${preview.slice(0, LONGEST_ANSWER).join("")}${cut ? "…" : ""}`
}

const productVerb = ({ workEntry: { veskora } }: ThreadFeedActivity): string => {
  const name = veskora?.toolName ?? ""
  if (name.startsWith("web.")) return "检索"
  if (name.startsWith("case.")) return "查阅"
  return name.includes("create") ? "建档" : "处理"
}

const veskoraToolGroupSummary = (steps: ReadonlyArray<WorkGroupStep>): string | null => {
  if (steps.some((step) => step.workEntry.veskora === undefined && !isRequestStep(step))) return null
  const tools = steps.filter(isProductToolStep)
  if (tools.length === 1) return tools[0]!.summary
  if (tools.length === 0) return [...new Set(steps.map(({ summary }) => summary))].join(" · ")
  const verbs = new Set(tools.map(productVerb))
  const verb = verbs.size === 1 ? [...verbs][0]! : "处理"
  const isDone = tools.some((step) => !step.unfinished && step.status !== "failure")
  return `${isDone ? `已${verb} · ` : ""}共 ${tools.length} 步`
}

const countedSummary = (steps: ReadonlyArray<WorkGroupStep>): string => {
  const counted = steps.filter((step) => {
    const { veskora } = step.workEntry
    return !isRequestStep(step) && (veskora === undefined || veskora.kind === "tool")
  })
  return summarizeToolGroup(counted.map(({ workEntry }) => workEntry))
}

/** How many steps failed. Commands don't count: some fail while an agent finds its way. Nor do errors of its own program. */
export const failuresText = (steps: ReadonlyArray<ThreadFeedActivity>): ReadonlyArray<string> => {
  const failed = steps.filter(
    ({ status, workEntry }) =>
      status === "failure" &&
      !workEntry.sourceActivityKind.startsWith("runtime.") &&
      (workEntry.veskora !== undefined || toolGroupAction(workEntry) !== "command")
  ).length
  return failed > 0 ? [`${failed} 项失败`] : []
}

/** What went wrong in a run, because the summary may only be about its last step. A single step has a mark of its own. */
const leftUndone = (steps: ReadonlyArray<WorkGroupStep>): ReadonlyArray<string> => {
  const work = steps.filter((step) => !isRequestStep(step))
  if (work.length < 2) return []
  const unfinished = work.filter((step) => step.unfinished).length
  return [...failuresText(work), ...(unfinished > 0 ? [`${unfinished} 项未完成`] : [])]
}

/** Puts the user's decisions before the summary, as she should see them without opening the run. */
const decisionBefore = (steps: ReadonlyArray<WorkGroupStep>, summary: string): string => {
  const approvals = steps.filter(({ workEntry }) => isApproval(workEntry))
  const outcomes = new Set(approvals.map(({ workEntry }) => workEntry.label.split("：", 1)[0]!))
  if (outcomes.size === 0) return summary
  if (outcomes.has(AWAITS_APPROVAL)) return `${AWAITS_APPROVAL} · ${summary}`
  return `${outcomes.size === 1 ? [...outcomes][0] : `处理了 ${approvals.length} 个请求`} · ${summary}`
}

export const settledRunSummary = (steps: ReadonlyArray<WorkGroupStep>): string => {
  const [first] = steps
  const single = steps.length === 1 ? singleStepSummary(first!) : null
  if (single !== null && first!.workEntry.questionAnswer === undefined) return single
  const said = answerSummary(steps) ?? veskoraToolGroupSummary(steps) ?? countedSummary(steps)
  const summary = [said, ...leftUndone(steps)].join(" · ")
  return steps.some((step) => !isRequestStep(step)) ? decisionBefore(steps, summary) : summary
}
