import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ConnectionPresentation } from "@quarnix/client-runtime/connection/presentation"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { displayComputerName, hiddenStaleEnvironmentIds } from "./computerNames"
import { workspaceEnvironmentsAtom } from "./environments"

/** A computer in pickers, tabs and drawers. */
export interface TabEnvironment {
  readonly environmentId: EnvironmentId
  readonly label: string
  readonly connectionState: ConnectionPresentation["phase"]
}

export interface TabEnvironments {
  readonly environments: ReadonlyArray<TabEnvironment>
  /** Old entries that share their name with a connected computer. */
  readonly hiddenEnvironmentIds: ReadonlySet<EnvironmentId>
}

export const tabEnvironmentsAtom = Atom.make((get): TabEnvironments => {
  const computers = get(workspaceEnvironmentsAtom)
  return {
    environments: computers.map(({ connectionState, environmentId, environmentLabel }) => ({
      environmentId,
      label: displayComputerName(environmentLabel),
      connectionState
    })),
    hiddenEnvironmentIds: hiddenStaleEnvironmentIds(
      computers.map(({ connectionState, environmentId, environmentLabel }) => ({
        environmentId,
        label: environmentLabel,
        phase: connectionState
      }))
    )
  }
}).pipe(Atom.withLabel("mobile:tab-environments"))

export const useTabEnvironments = (): TabEnvironments => useAtomValue(tabEnvironmentsAtom)
