import { absenceOf, type TabEnvironments } from "../connection/computers/tabEnvironments"
import type { CaseListEntry } from "./caseListEntries"

export interface DecoratedCaseEntry extends CaseListEntry {
  readonly environmentLabel: string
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
