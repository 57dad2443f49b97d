import type { OrchestrationThreadActivity } from "@quarnix/contracts/orchestration/threadContents"
import { fieldsOf } from "@quarnix/shared/jsonFields"

type Activity = OrchestrationThreadActivity
type Activities = ReadonlyArray<Activity>

/** Joins the activities of each request into one, at the place of the first. If `fold` returns null, they stay as they are. */
export const foldActivities = (
  activities: Activities,
  tellsOfRequest: (activity: Activity) => boolean,
  fold: (group: Activities) => Activity | null
): Activities => {
  const requests = Map.groupBy(
    activities.filter(tellsOfRequest),
    ({ payload }) => fieldsOf(payload)["requestId"]
  )
  const places = new Map<Activity, ReadonlyArray<Activity>>()
  for (const [requestId, group] of requests) {
    if (typeof requestId !== "string" || requestId === "") continue
    const folded = fold(group)
    if (folded !== null) group.forEach((activity, index) => places.set(activity, index === 0 ? [folded] : []))
  }
  return places.size === 0 ? activities : activities.flatMap((activity) => places.get(activity) ?? activity)
}
