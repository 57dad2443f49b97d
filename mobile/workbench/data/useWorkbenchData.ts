import { useAtomValue } from "@effect/atom-react/Hooks"
import { askAgain, useKnown } from "../../connection/cachedQuery"
import { isBeingConnected, useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { workbenchOf } from "../../mailbox/records/workbenchAnswers"
import type { WorkbenchReport } from "../rules/reports"
import type { WorkbenchSource } from "../rules/workbenchItems"
import { workbenchReportsAtom, workbenchSourcesAtom } from "./workbenchAtom"

export interface WorkbenchData {
  readonly sources: ReadonlyArray<WorkbenchSource>
  readonly reports: ReadonlyArray<WorkbenchReport>
  /** True while a computer is being asked that has never answered before. */
  readonly isLoading: boolean
  /** True if no computer is connected, but one will be in a moment. */
  readonly isConnecting: boolean
  readonly refresh: () => Promise<void>
}

/** The workbenches of all computers, kept fresh while the screen is seen. */
export const useWorkbenchData = (isSeen: boolean): WorkbenchData => {
  const { environments: computers, isBeingRead = false } = useTabEnvironments()
  const cells = computers.map(({ environmentId }) => workbenchOf(environmentId))
  const known = useKnown(cells, isSeen)
  return {
    sources: useAtomValue(workbenchSourcesAtom),
    reports: useAtomValue(workbenchReportsAtom),
    isLoading: known.some(({ answer, isAsking }) => isAsking && answer === null),
    isConnecting: isBeingRead || isBeingConnected(computers),
    refresh: () => askAgain(cells)
  }
}
