import type { OrchestrationThreadActivity } from "@quarnix/contracts/orchestration/threadContents"
import * as Predicate from "effect/Predicate"
import { userFacingErrorText } from "../theme/errorTexts"

type Activity = OrchestrationThreadActivity
type Activities = ReadonlyArray<Activity>

/** One step of the agent, on one line. */
export interface ThreadFeedActivity {
  readonly id: string
  readonly createdAt: string
  readonly turnId: string | null
  readonly summary: string
  /** What came of it. */
  readonly detail: string | null
  readonly status: "running" | "success" | "failure" | "neutral"
  /** The request with questions that the user answered in this step. */
  readonly answeredRequestId?: string
}

/** Reports of these kinds say nothing that the next report of the same step does not say better. */
const SILENT_KINDS: ReadonlySet<string> = new Set([
  "tool.started",
  "tool.progress",
  "task.started",
  "task.updated",
  "context-window.updated",
  "provider.approval.respond.failed",
  "provider.user-input.respond.failed"
])

const NO_PAYLOAD: { readonly [key: PropertyKey]: unknown } = {}
const payloadOf = ({ payload }: Activity) => (Predicate.isObject(payload) ? payload : NO_PAYLOAD)

const filled = (value: unknown): string | null =>
  typeof value === "string" && value.trim() !== "" ? value.replace(/\s+/g, " ").trim() : null

const isShown = (activity: Activity): boolean => {
  const { kind, summary, tone } = activity
  const { agentId, timelineBypass } = payloadOf(activity)
  if (tone === "error") return true
  return !(
    SILENT_KINDS.has(kind) ||
    kind.startsWith("setup-script.") ||
    summary === "Checkpoint captured" ||
    summary.endsWith("(no displayable text content)") ||
    // What an assistant of the agent does is the agent's own business.
    timelineBypass === true ||
    filled(agentId) !== null
  )
}

const isRequest = ({ kind }: Activity) => kind.startsWith("user-input.") || kind.startsWith("approval.")

/** Activities with the same key are one step that goes on. */
const stepKey = (activity: Activity): string => {
  const { data, requestId, taskId, toolCallId } = payloadOf(activity)
  const callId = toolCallId ?? (Predicate.isObject(data) ? data["toolCallId"] : undefined)
  const part = isRequest(activity) ? requestId : (callId ?? taskId)
  return typeof part === "string" ? JSON.stringify([activity.turnId, part]) : activity.id
}

const STATUS: Readonly<Record<string, ThreadFeedActivity["status"]>> = {
  pending: "running",
  running: "running",
  waiting: "running",
  inProgress: "running",
  completed: "success",
  failed: "failure",
  declined: "failure"
}

const statusOf = (activity: Activity, isActive: boolean): ThreadFeedActivity["status"] => {
  const { status } = payloadOf(activity)
  if (activity.tone === "error") return "failure"
  const told = typeof status === "string" && Object.hasOwn(STATUS, status) ? STATUS[status]! : "neutral"
  return told === "running" && !isActive ? "neutral" : told
}

/** An answer may be a text, several, or a record around either. */
const answerText = (value: unknown): string => {
  if (typeof value === "string") return value
  if (Array.isArray(value)) return value.map(answerText).filter(Boolean).join("、")
  return Predicate.isObject(value) ? answerText(value["answers"]) : ""
}

type StepText = Pick<ThreadFeedActivity, "summary" | "detail" | "answeredRequestId">

const approvalStep = (activities: Activities): StepText => {
  const end = activities.find(({ kind }) => kind === "approval.resolved")
  return { summary: activities[0]!.summary, detail: end === undefined ? "等你批准" : "已结束" }
}

const questionStep = (activities: Activities): StepText => {
  const submitted = activities.findLast(({ kind }) => kind === "user-input.answer-submitted")
  if (submitted === undefined) {
    const isOver = activities.some(({ kind }) => kind === "user-input.resolved")
    return { summary: isOver ? "提问已结束" : "等待回答", detail: null }
  }
  const { answers, requestId } = payloadOf(submitted)
  const texts = Predicate.isObject(answers) ? Object.values(answers).map(answerText).filter(Boolean) : []
  return {
    summary: "已回答",
    detail: filled(texts.join(" · ")),
    ...(typeof requestId === "string" && { answeredRequestId: requestId })
  }
}

const failureStep = (activity: Activity): StepText => {
  const { detail, error, message, title } = payloadOf(activity)
  const text = filled(error) ?? filled(detail) ?? filled(message)
  return {
    summary: filled(title) ?? userFacingErrorText(activity.summary, "运行出错了"),
    detail: userFacingErrorText(text, "") || null
  }
}

const stepText = (activities: Activities): StepText => {
  const last = activities.at(-1)!
  if (last.kind.startsWith("user-input.")) return questionStep(activities)
  if (last.kind.startsWith("approval.")) return approvalStep(activities)
  if (last.tone === "error") return failureStep(last)
  const { detail, message, title } = payloadOf(last)
  return { summary: filled(title) ?? last.summary, detail: filled(detail) ?? filled(message) }
}

const makeStep = (activities: Activities, isActive: boolean): ThreadFeedActivity => {
  const { createdAt, id, turnId } = activities[0]!
  return { id, createdAt, turnId, status: statusOf(activities.at(-1)!, isActive), ...stepText(activities) }
}

const isSameList = (a: Activities, b: Activities) =>
  a.length === b.length && a.every((activity, index) => activity === b[index])

interface MadeStep {
  readonly activities: Activities
  readonly isActive: boolean
  readonly step: ThreadFeedActivity
}

/** By their first activities: a step that did not go on is the same object as before. */
const madeSteps = new WeakMap<Activity, MadeStep>()

const stepOnce = (activities: Activities, isActive: boolean): ThreadFeedActivity => {
  const first = activities[0]!
  const made = madeSteps.get(first)
  if (made?.isActive === isActive && isSameList(made.activities, activities)) return made.step
  const step = makeStep(activities, isActive)
  madeSteps.set(first, { activities, isActive, step })
  return step
}

interface DerivedSteps {
  readonly activeTurnId: string | null
  readonly steps: ReadonlyArray<ThreadFeedActivity>
}

const derivedSteps = new WeakMap<Activities, DerivedSteps>()

/** What the agent did, each step where it began. `activeTurnId` is the turn that it is at now. */
export const deriveThreadFeedSteps = (
  activities: Activities,
  activeTurnId: string | null
): ReadonlyArray<ThreadFeedActivity> => {
  const derived = derivedSteps.get(activities)
  if (derived !== undefined && derived.activeTurnId === activeTurnId) return derived.steps
  const parts = new Map<string, Array<Activity>>()
  for (const activity of activities) {
    if (!isShown(activity)) continue
    const key = stepKey(activity)
    const step = parts.get(key)
    if (step === undefined) parts.set(key, [activity])
    else step.push(activity)
  }
  const steps = [...parts.values()].map((step) =>
    stepOnce(step, activeTurnId !== null && step[0]!.turnId === activeTurnId)
  )
  derivedSteps.set(activities, { activeTurnId, steps })
  return steps
}
