import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Struct from "effect/Struct"
import { type ScopedThread, scopeOnce, scopeThread } from "../scopedRecords.ts"
import { threadFamily } from "./threadFamily.ts"
import { EMPTY_ENVIRONMENT_THREAD_STATE } from "./threadProjection.ts"
import type { ThreadStateAtom } from "./threadStateAtoms.ts"

const NO_MESSAGES: OrchestrationThread["messages"] = Object.freeze([])
const NO_ACTIVITIES: OrchestrationThread["activities"] = Object.freeze([])
const NO_PLANS: OrchestrationThread["proposedPlans"] = Object.freeze([])
const NO_CHECKPOINTS: OrchestrationThread["checkpoints"] = Object.freeze([])

/** One cell for each thing that a screen draws of a thread: its readers hear only of that. */
export const createEnvironmentThreadDetailAtoms = (
  threadStateAtom: (environmentId: EnvironmentId, threadId: ThreadId) => ThreadStateAtom
) => {
  const scoped = scopeOnce(scopeThread)

  const stateAtom = threadFamily("state-value", (get, { environmentId, threadId }) =>
    AsyncResult.getOrElse(get(threadStateAtom(environmentId, threadId)), () => EMPTY_ENVIRONMENT_THREAD_STATE)
  )
  const detailAtom = threadFamily("detail", (get, ref): ScopedThread | null => {
    const { data } = get(stateAtom(ref))
    return data === undefined ? null : scoped(ref.environmentId, data)
  })
  const detailField = <A>(label: string, read: (detail: ScopedThread) => A, none: A) =>
    threadFamily(label, (get, ref) => {
      const detail = get(detailAtom(ref))
      return detail === null ? none : read(detail)
    })

  return {
    stateAtom,
    detailAtom,
    statusAtom: threadFamily("status", (get, ref) => get(stateAtom(ref)).status),
    errorAtom: threadFamily("error", (get, ref) => get(stateAtom(ref)).error ?? null),
    messagesAtom: detailField("messages", ({ messages }) => messages, NO_MESSAGES),
    activitiesAtom: detailField("activities", ({ activities }) => activities, NO_ACTIVITIES),
    proposedPlansAtom: detailField("proposed-plans", ({ proposedPlans }) => proposedPlans, NO_PLANS),
    checkpointsAtom: detailField("checkpoints", ({ checkpoints }) => checkpoints, NO_CHECKPOINTS),
    sessionAtom: detailField<OrchestrationThread["session"]>("session", ({ session }) => session, null),
    latestTurnAtom: detailField<OrchestrationThread["latestTurn"]>(
      "latest-turn",
      ({ latestTurn }) => latestTurn,
      null
    )
  }
}

/** The fields that are also in the list of threads, which may have newer values. */
const SUMMARY_FIELDS = [
  "environmentId",
  "id",
  "projectId",
  "title",
  "modelSelection",
  "runtimeMode",
  "interactionMode",
  "branch",
  "worktreePath",
  "latestTurn",
  "createdAt",
  "updatedAt",
  "archivedAt",
  "settledOverride",
  "settledAt",
  "unsettledAt",
  "activeOrderKey",
  "snoozedUntil",
  "snoozedAt",
  "pinnedAt",
  "pinOrderKey",
  "session"
] as const satisfies ReadonlyArray<keyof ScopedThread>

type ThreadSummary = Pick<ScopedThread, (typeof SUMMARY_FIELDS)[number]>

/** The first record with the summary of the second, as long as both are the same thread. */
export const mergeEnvironmentThread = <Base extends ThreadSummary>(
  base: Base | null,
  update: ThreadSummary | null
): Base | null =>
  base === null || update === null || base.environmentId !== update.environmentId || base.id !== update.id
    ? base
    : // What the update lacks is gone: a thread that is no longer pinned has no time of pinning.
      ({ ...Struct.omit(base, SUMMARY_FIELDS), ...Struct.pick(update, SUMMARY_FIELDS) } as unknown as Base)
