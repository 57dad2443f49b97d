import type { VeskoraCaseListEntry } from "@quarnix/contracts/product/caseMethods"
import { caseKindBadge } from "../../cases/caseKindBadge"
import type { DecoratedCaseEntry } from "../../cases/decorateCaseEntries"
import { caseEntryKey } from "../../thread-list/caseListEntries"
import type { CaptureTarget } from "../targets/captureTargets"

/** A case that something can be filed in. */
export interface CaptureCaseChoice {
  readonly environmentId: string
  readonly projectId: string
  readonly title: string
  /** One character for its kind. */
  readonly badge: string
  readonly subtitle: string | null
}

export const badgeOf = (title: string, cause?: string | undefined): string =>
  (cause && caseKindBadge(cause)) || caseKindBadge(title) || "案"

const joined = (parts: ReadonlyArray<string | null | undefined>): string | null =>
  parts.filter(Boolean).join(" · ") || null

/** The cases of all computers that can take something now or later, the one with the latest activity first. */
export const captureCaseChoices = (
  entries: ReadonlyArray<DecoratedCaseEntry>,
  targets: ReadonlyArray<CaptureTarget>,
  register: ReadonlyMap<string, VeskoraCaseListEntry>
): ReadonlyArray<CaptureCaseChoice> => {
  const ready = new Set(
    targets.flatMap(({ capture, connected, environmentId, offlineSync }) =>
      capture && (connected || offlineSync) ? [environmentId] : []
    )
  )
  const offered = entries.filter(({ environmentId }) => ready.has(environmentId))
  const isOfSeveral = new Set(offered.map(({ environmentId }) => environmentId)).size > 1
  return offered.map((entry) => {
    const { environmentId, environmentLabel, projectId, title } = entry
    const known = register.get(caseEntryKey(entry))
    const cause = known?.causeOfAction?.trim()
    return {
      environmentId,
      projectId,
      title,
      badge: badgeOf(title, cause),
      subtitle: joined([
        joined([cause, known?.instanceLabel?.trim()]) ?? known?.stage.label,
        isOfSeveral ? environmentLabel : null
      ])
    }
  })
}
