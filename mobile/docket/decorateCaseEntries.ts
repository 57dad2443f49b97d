import { displayComputerName, normalizeComputerName } from "../connection/computers/computerNames"
import { absenceOf, type TabEnvironments } from "../connection/computers/tabEnvironments"
import type { CaseListEntry } from "./caseListEntries"
import { findSharedTitles, plainTitle } from "./sharedCases"

export interface DecoratedCaseEntry extends CaseListEntry {
  readonly environmentLabel: string
  /** Another computer has a case of this name: wherever this one is named, so is its computer. */
  readonly isShared?: boolean
  readonly offline: boolean
  /** It is being connected: nobody is told that it is away. */
  readonly isComing?: boolean
  /** What keeps its computer away, where that is known. */
  readonly absence?: string
}

/**
 * Says of each case where it lies. An old entry of a computer that was paired anew still lists the same cases: those
 * are left out where a case of that name on a computer of that name came before. Two cases of one name on one computer
 * are two.
 */
export const decorateCaseEntries = ({
  entries,
  environments,
  hiddenEnvironmentIds
}: TabEnvironments & {
  readonly entries: ReadonlyArray<CaseListEntry>
}): ReadonlyArray<DecoratedCaseEntry> => {
  const computers = new Map(environments.map((computer) => [computer.environmentId, computer]))
  const firstOwners = new Map<string, string>()
  const shown = entries
    .filter(({ environmentId }) => !hiddenEnvironmentIds.has(environmentId))
    .map((entry) => {
      const computer = computers.get(entry.environmentId)
      return {
        ...entry,
        environmentLabel: displayComputerName(computer?.label ?? "") || "电脑",
        offline: computer?.connectionState !== "connected",
        ...(computer?.isComing && { isComing: true }),
        ...(computer && { absence: absenceOf(computer) })
      }
    })
    .filter(({ environmentId, environmentLabel, offline, title }) => {
      const name = `${normalizeComputerName(environmentLabel)}::${plainTitle(title)}`
      const owner = firstOwners.get(name)
      if (owner === undefined) firstOwners.set(name, environmentId)
      return !offline || owner === undefined || owner === environmentId
    })
  const isShared = findSharedTitles(shown)
  return shown.map((entry) => (isShared(entry.title) ? { ...entry, isShared: true } : entry))
}
