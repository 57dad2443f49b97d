import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type {
  OrchestrationLatestTurn,
  OrchestrationSession,
  OrchestrationThreadActivity
} from "@quarnix/contracts/orchestration/threadContents"
import { ProviderApprovalDecision } from "@quarnix/contracts/orchestration/turnInputs"
import { fieldsOf } from "@quarnix/shared/jsonFields"
import * as Schema from "effect/Schema"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { heardAt, isHeardByComputer, isQuestion, type KnownTurn, ownQuestions } from "../entries/ownQuestions"
import type { BrokenTurn } from "../rows/turnRows"

// A computer tells how the latest turn ended, and that a request was decided. How earlier turns ended, and what the user
// has decided, this phone must remember itself.

const BrokenTurnRecord = Schema.Struct({
  turnId: Schema.String,
  state: Schema.Literals(["interrupted", "error"]),
  startedAt: Schema.NullOr(Schema.String),
  completedAt: Schema.NullOr(Schema.String),
  reason: Schema.NullOr(Schema.String)
})

export const ThreadMarks = Schema.Struct({
  brokenTurns: Schema.Array(BrokenTurnRecord),
  decisions: Schema.Array(Schema.Struct({ requestId: Schema.String, decision: ProviderApprovalDecision }))
})
export type ThreadMarks = typeof ThreadMarks.Type

export const NO_MARKS: ThreadMarks = { brokenTurns: [], decisions: [] }

/** The most turns, and the most decisions, that are remembered: more than anybody scrolls back to. */
const MOST = 200

/** Within this time, a second error only repeats the first one. A new question could not be asked and fail so quickly. */
const SAYS_SO_AGAIN_MS = 3000

/** Whether the last turn has failed, and then the agent could not even start to answer the next question. */
export const hasFailedToStart = (
  latestTurn: OrchestrationLatestTurn | null,
  session: OrchestrationSession | null,
  { activities, messages }: Pick<OrchestrationThread, "activities" | "messages">,
  { brokenTurns }: ThreadMarks
): boolean => {
  if (latestTurn?.state !== "error" || session?.status !== "error") return false
  const endedAt = Date.parse(latestTurn.completedAt ?? "")
  const failedAt = Date.parse(session.updatedAt)
  const questions = messages.filter(isQuestion)
  if (questions.some(isHeardByComputer)) {
    const heard = questions.map((question) => Date.parse(heardAt(question)))
    return heard.some((time) => endedAt < time && time <= failedAt)
  }
  if (!(failedAt - endedAt > SAYS_SO_AGAIN_MS)) return false
  const next = notBegun(session)
  const own = ownQuestions(messages, activities, [...brokenTurns, latestTurn, next])
  return own.get(next.turnId) !== own.get(latestTurn.turnId)
}

const notBegun = ({ updatedAt }: OrchestrationSession): KnownTurn => ({
  turnId: `session:${updatedAt}`,
  state: "error",
  startedAt: null,
  completedAt: updatedAt
})

/** The turn that the thread is at, or was at last. A session may also fail before it has begun one. */
export const feedTurnOf = (
  latestTurn: OrchestrationLatestTurn | null,
  session: OrchestrationSession | null,
  failedToStart = false
): KnownTurn | null =>
  session?.status === "error" &&
  latestTurn?.state !== "running" &&
  (latestTurn?.state !== "error" || failedToStart)
    ? notBegun(session)
    : latestTurn

/**
 * Whether the computer has ended the agent's session without an error: because the computer was shut down in the middle of a
 * turn, or long after a turn that the user has stopped.
 */
const isLetGo = (session: OrchestrationSession | null): boolean =>
  session?.status === "stopped" && !session.lastError

/** How the latest turn ended, if it did not end by itself. */
export const brokenTurnOf = (
  latestTurn: OrchestrationLatestTurn | null,
  session: OrchestrationSession | null,
  failedToStart = false
): BrokenTurn | null => {
  const turn = feedTurnOf(latestTurn, session, failedToStart)
  if (turn === null || session?.status === "running" || session?.status === "starting") return null
  const state = session?.status === "error" ? "error" : turn.state
  if (state !== "error" && state !== "interrupted") return null
  const { startedAt, turnId } = turn
  const completedAt = turn.completedAt ?? session?.updatedAt ?? null
  // A turn that broke off with an error was not stopped by the user, even if that error is in English and not shown.
  const isBrokenOff = state === "interrupted" && (Boolean(session?.lastError) || isLetGo(session))
  const unreadable = isBrokenOff ? "这次运行中断了。" : ""
  return {
    turnId,
    state,
    startedAt,
    completedAt,
    reason: userFacingErrorText(session?.lastError, unreadable) || null
  }
}

const isSame = (a: BrokenTurn, b: BrokenTurn) =>
  a.state === b.state && a.reason === b.reason && a.completedAt === b.completedAt

export const withBrokenTurn = (marks: ThreadMarks, broken: BrokenTurn): ThreadMarks => {
  const known = marks.brokenTurns.find(({ turnId }) => turnId === broken.turnId)
  if (known !== undefined && isSame(known, broken)) return marks
  // The computer no longer reports the reason once its session is ready for the next question.
  const mark = { ...broken, reason: broken.reason ?? known?.reason ?? null }
  if (known !== undefined && isSame(known, mark)) return marks
  const others = marks.brokenTurns.filter((other) => other !== known)
  return { ...marks, brokenTurns: [...others, mark].slice(-MOST) }
}

/** Updates how the latest turn ended. A turn that had failed may have gone on since, and ended by itself. */
export const withLatestTurn = (
  marks: ThreadMarks,
  latestTurn: OrchestrationLatestTurn | null,
  session: OrchestrationSession | null,
  failedToStart = false
): ThreadMarks => {
  const isMended = ({ turnId }: BrokenTurn) =>
    latestTurn?.state === "completed" && turnId === latestTurn.turnId
  const known = marks.brokenTurns.some(isMended)
    ? { ...marks, brokenTurns: marks.brokenTurns.filter((turn) => !isMended(turn)) }
    : marks
  const broken = brokenTurnOf(latestTurn, session, failedToStart)
  const isOldNews = isLetGo(session) && known.brokenTurns.some(({ turnId }) => turnId === broken?.turnId)
  return broken === null || isOldNews ? known : withBrokenTurn(known, broken)
}

export const withDecision = (
  marks: ThreadMarks,
  requestId: string,
  decision: ProviderApprovalDecision
): ThreadMarks => {
  const others = marks.decisions.filter((known) => known.requestId !== requestId)
  return { ...marks, decisions: [...others, { requestId, decision }].slice(-MOST) }
}

type Activity = OrchestrationThreadActivity
type Activities = ReadonlyArray<Activity>

const told = new WeakMap<Activity, Activity>()
const withDecisionTold = (activity: Activity, decision: ProviderApprovalDecision): Activity => {
  let known = told.get(activity)
  if (known === undefined) {
    told.set(activity, (known = { ...activity, payload: { ...fieldsOf(activity.payload), decision } }))
  }
  return known
}

const lastTold = new WeakMap<Activities, { readonly marks: ThreadMarks; readonly activities: Activities }>()

/** Adds the decisions made on this phone to the activities that end a request, if the computer does not report them. */
export const tellingDecisions = (activities: Activities, marks: ThreadMarks): Activities => {
  if (marks.decisions.length === 0) return activities
  const before = lastTold.get(activities)
  if (before?.marks === marks) return before.activities
  const decisions = new Map(marks.decisions.map(({ decision, requestId }) => [requestId, decision]))
  // A decision that did not reach the agent has decided nothing. Who ended the request after that is not known.
  for (const { kind, payload } of activities) {
    if (kind === "provider.approval.respond.failed") decisions.delete(String(fieldsOf(payload)["requestId"]))
  }
  const next = activities.map((activity) => {
    if (activity.kind !== "approval.resolved") return activity
    const { decision, requestId } = fieldsOf(activity.payload)
    const own = decisions.get(String(requestId))
    return decision === undefined && own !== undefined ? withDecisionTold(activity, own) : activity
  })
  lastTold.set(activities, { marks, activities: next })
  return next
}
