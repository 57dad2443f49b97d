import { useAtomValue } from "@effect/atom-react/Hooks"
import { type ConnectionPresentation, isReachedSoon } from "@quarnix/client-runtime/connection/presentation"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { displayComputerName, hiddenStaleEnvironmentIds } from "./computerNames"
import { isCatalogReadyAtom, workspaceEnvironmentsAtom } from "./environments"

/** A computer in pickers, tabs and drawers. */
export interface TabEnvironment {
  readonly environmentId: EnvironmentId
  readonly label: string
  readonly connectionState: ConnectionPresentation["phase"]
  /** It is being connected, and nothing has failed yet: nobody is told that it is away. */
  readonly isComing?: boolean
}

export interface TabEnvironments {
  readonly environments: ReadonlyArray<TabEnvironment>
  /** Old entries that share their name with a connected computer. */
  readonly hiddenEnvironmentIds: ReadonlySet<EnvironmentId>
  /** The phone is still looking up which computers it knows. */
  readonly isBeingRead?: boolean
}

export const tabEnvironmentsAtom = Atom.make((get): TabEnvironments => {
  const computers = get(workspaceEnvironmentsAtom)
  return {
    isBeingRead: !get(isCatalogReadyAtom),
    environments: computers.map(({ connectionError, connectionState, environmentId, environmentLabel }) => ({
      environmentId,
      label: displayComputerName(environmentLabel),
      connectionState,
      isComing:
        connectionState !== "connected" && isReachedSoon({ phase: connectionState, error: connectionError })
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
