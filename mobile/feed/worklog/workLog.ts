import type { OrchestrationThreadActivity } from "@quarnix/contracts/orchestration/threadContents"
import { compareText } from "@quarnix/shared/compareText"
import { fieldsOf } from "@quarnix/shared/jsonFields"
import { endsRequest, withoutLostAnswers } from "../requests/pendingRequests"
import { foldApprovalActivities } from "./approvalFolding"
import { collapseDerivedWorkLogEntries } from "./collapse"
import { isHiddenActivity } from "./hiddenActivities"
import { foldUserInputActivities } from "./questionFolding"
import { once } from "./sameAsBefore"
import type { WorkLogEntry } from "./workLogEntry"
import { toDerivedWorkLogEntry } from "./workLogEntryFrom"

type Activity = OrchestrationThreadActivity

const placeOf = ({ sequence }: Activity) => sequence ?? Number.MAX_SAFE_INTEGER

const phaseOf = ({ kind }: Activity): number => {
  if (kind.endsWith(".started")) return 0
  return kind.endsWith(".completed") || kind.endsWith(".resolved") ? 2 : 1
}

const inOrder = (a: Activity, b: Activity) =>
  placeOf(a) - placeOf(b) ||
  compareText(a.createdAt, b.createdAt) ||
  phaseOf(a) - phaseOf(b) ||
  compareText(a.id, b.id)

const endOf = once((failed: Activity): Activity => {
  const { requestId } = fieldsOf(failed.payload)
  const kind = failed.kind.includes("approval") ? "approval.resolved" : "user-input.resolved"
  return { ...failed, kind, payload: { requestId } }
})

/** A request that the computer no longer knew when the answer came has ended, though nothing else says so. */
const withLostRequestsEnded = (activities: ReadonlyArray<Activity>): ReadonlyArray<Activity> => {
  if (!activities.some(endsRequest)) return activities
  const asked = new Set(
    activities.flatMap(({ kind, payload }) =>
      kind.endsWith(".requested") ? [fieldsOf(payload)["requestId"]] : []
    )
  )
  return activities.map((activity) =>
    endsRequest(activity) && asked.has(fieldsOf(activity.payload)["requestId"]) ? endOf(activity) : activity
  )
}

const entryOf = once(toDerivedWorkLogEntry)

/**
 * What the agent did, one entry for each step that the user should see. An entry whose activities are the same objects
 * as before is the same object, too.
 */
export const deriveWorkLogEntries = (activities: ReadonlyArray<Activity>): ReadonlyArray<WorkLogEntry> => {
  const folded = foldApprovalActivities(
    foldUserInputActivities(withLostRequestsEnded(withoutLostAnswers(activities.toSorted(inOrder))))
  )
  return collapseDerivedWorkLogEntries(
    folded.flatMap((activity) => (isHiddenActivity(activity) ? [] : entryOf(activity)))
  )
}
