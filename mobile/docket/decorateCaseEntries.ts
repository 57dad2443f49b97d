import { absenceOf, type TabEnvironments } from "../connection/computers/tabEnvironments"
import type { CaseListEntry } from "./caseListEntries"
import { placesToName } from "./sharedCases"

export interface DecoratedCaseEntry extends CaseListEntry {
  readonly environmentLabel: string
  /**
   * There is another case of this name: wherever this one is named, so is the place that tells them apart. Mostly that is
   * its computer.
   */
  readonly computerToName?: string
  readonly offline: boolean
  /** It is being connected: nobody is told that it is away. */
  readonly isComing?: boolean
  /** What keeps its computer away, where that is known. */
  readonly absence?: string
}

/** Says of each case where it lies. */
export const decorateCaseEntries = ({
  entries,
  environments
}: Pick<TabEnvironments, "environments"> & {
  readonly entries: ReadonlyArray<CaseListEntry>
}): ReadonlyArray<DecoratedCaseEntry> => {
  const computers = new Map(environments.map((computer) => [computer.environmentId, computer]))
  const placed = entries.map((entry): DecoratedCaseEntry => {
    const computer = computers.get(entry.environmentId)
    return {
      ...entry,
      environmentLabel: computer?.label ?? "电脑",
      offline: computer?.connectionState !== "connected",
      ...(computer?.isComing && { isComing: true }),
      ...(computer && { absence: absenceOf(computer) })
    }
  })
  const places = placesToName(placed)
  return placed.map((entry) => {
    const computerToName = places.get(entry)
    return computerToName === undefined ? entry : { ...entry, computerToName }
  })
}
