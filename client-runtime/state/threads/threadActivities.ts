import type { OrchestrationThreadActivity } from "@quarnix/contracts/orchestration/threadContents"
import { compareText } from "@quarnix/shared/compareText"

type Activities = ReadonlyArray<OrchestrationThreadActivity>

/** An activity without a number comes after all that have one. */
const placeOf = ({ sequence }: OrchestrationThreadActivity) => sequence ?? Number.MAX_SAFE_INTEGER

const byPlace = (a: OrchestrationThreadActivity, b: OrchestrationThreadActivity) =>
  placeOf(a) - placeOf(b) || compareText(a.createdAt, b.createdAt) || compareText(a.id, b.id)

/** How full the agent's context is. Only the last reading of a turn says anything. */
const isContextReading = ({ kind, payload }: OrchestrationThreadActivity): boolean => {
  if (kind !== "context-window.updated" || typeof payload !== "object" || payload === null) return false
  const { usedTokens } = payload as { readonly usedTokens?: unknown }
  return typeof usedTokens === "number" && Number.isFinite(usedTokens) && usedTokens >= 0
}

/**
 * The ids in a list that was made here, and is therefore in order. Activities arrive as fast as tools work: with the
 * ids at hand, one more needs no search through the list.
 */
const idsOf = new WeakMap<Activities, Set<string>>()

/** Adds an activity in place of the one with the same id. A context reading also replaces the last one of its turn. */
export const withActivity = (activities: Activities, added: OrchestrationThreadActivity): Activities => {
  const isReading = isContextReading(added)
  const ids = idsOf.get(activities)
  const last = activities.at(-1)
  if (
    ids !== undefined &&
    !isReading &&
    !ids.has(added.id) &&
    (last === undefined || byPlace(last, added) <= 0)
  ) {
    const next = [...activities, added]
    // The older list shares the set from now on: an id too many costs it a search, and nothing else.
    idsOf.set(next, ids.add(added.id))
    return next
  }
  const next = activities.filter(
    (activity) =>
      activity.id !== added.id &&
      !(isReading && activity.turnId === added.turnId && isContextReading(activity))
  )
  next.push(added)
  next.sort(byPlace)
  idsOf.set(next, new Set(next.map(({ id }) => id)))
  return next
}
