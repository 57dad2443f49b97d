import { useAtomValue } from "@effect/atom-react/Hooks"
import { askAgain, useKnown } from "../../connection/cachedQuery"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import type { WorkbenchSource } from "../rules/workbenchItems"
import { workbenchOf, workbenchSourcesAtom } from "./workbenchAtom"

interface WorkbenchData {
  readonly sources: ReadonlyArray<WorkbenchSource>
  /** A computer that has never answered is being asked. */
  readonly isLoading: boolean
  readonly refresh: () => Promise<void>
}

/** The workbenches of all computers, kept fresh while the screen is seen. */
export const useWorkbenchData = (isSeen: boolean): WorkbenchData => {
  const { environments, hiddenEnvironmentIds } = useTabEnvironments()
  const cells = environments.flatMap(({ environmentId }) =>
    hiddenEnvironmentIds.has(environmentId) ? [] : [workbenchOf(environmentId)]
  )
  const known = useKnown(cells, isSeen)
  return {
    sources: useAtomValue(workbenchSourcesAtom),
    isLoading: known.some(({ answer, isAsking }) => isAsking && answer === null),
    refresh: () => askAgain(cells)
  }
}
