import { absenceOf, type TabEnvironments } from "../connection/computers/tabEnvironments"
import type { CaseListEntry } from "./caseListEntries"

export interface DecoratedCaseEntry extends CaseListEntry {
  readonly environmentLabel: string
  readonly offline: boolean
  /** The phone is connecting to the case's computer: the case is not shown as offline yet. */
  readonly isComing?: boolean
  /** Why the case's computer is out of reach. */
  readonly absence?: string
}

/** Adds to each case the name and the state of its computer. */
export const decorateCaseEntries = ({
  entries,
  environments
}: Pick<TabEnvironments, "environments"> & {
  readonly entries: ReadonlyArray<CaseListEntry>
}): ReadonlyArray<DecoratedCaseEntry> => {
  const computers = new Map(environments.map((computer) => [computer.environmentId, computer]))
  return entries.map((entry): DecoratedCaseEntry => {
    const computer = computers.get(entry.environmentId)
    return {
      ...entry,
      environmentLabel: computer?.label ?? "电脑",
      offline: computer?.connectionState !== "connected",
      ...(computer?.isComing && { isComing: true }),
      ...(computer && { absence: absenceOf(computer) })
    }
  })
}
