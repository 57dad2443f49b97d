import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { useEffect } from "react"
import {
  computerPreferences,
  type HomeConversationTarget
} from "../../connection/computers/computerPreferences"
import { useWorkspaceState } from "../../connection/computers/environments"
import { useProjects } from "../../connection/environmentProjects"
import { beginNewTask, newTaskPlace } from "../../new-task/flow/newTaskFlow"
import { usePreferences } from "../../persistence/preferencesState"
import { relayPairingsAtom } from "../../persistence/relayPairings"
import { convSyncV2EnvironmentIds } from "../conversations/syncingComputers"
import { projectForEnvironment } from "./homeProject"
import {
  defaultHomeConversationTarget,
  homeTargetAfterComputerRemoval,
  homeTargetWithoutV2Workbench
} from "./homeTarget"

export interface HomeTarget {
  /** Null until the choice has been read. */
  readonly target: HomeConversationTarget | null
  /** Where a task for a computer goes. */
  readonly project: ScopedProject | null
}

/** Who is asked from the home screen. Null until the choice has been read. */
export const useAsked = (): HomeConversationTarget | null => {
  const stored = usePreferences(computerPreferences)
  const pairings = useAtomValue(relayPairingsAtom)
  const { environments, state } = useWorkspaceState()
  return (
    stored &&
    homeTargetAfterComputerRemoval(
      homeTargetWithoutV2Workbench(
        defaultHomeConversationTarget(stored.homeConversationTarget),
        convSyncV2EnvironmentIds(pairings?.values() ?? [])
      ),
      {
        loading: state.isLoadingConnections,
        hasConnections: state.hasConnections,
        environments: environments.map(({ connectionState, environmentId }) => ({
          environmentId,
          connected: connectionState === "connected"
        }))
      }
    )
  )
}

/** The phone itself, or the agent in a case. */
export const useHomeTarget = (): HomeTarget => {
  const target = useAsked()
  const projects = useProjects()
  const project =
    target?.kind === "computer"
      ? (projects.find(
          ({ environmentId, id }) => environmentId === target.environmentId && id === target.projectId
        ) ??
        projectForEnvironment(projects, target.environmentId) ??
        null)
      : null

  // What is half-written for another case stays with that.
  const [environmentId, projectId] = [project?.environmentId, project?.id]
  useEffect(() => {
    if (environmentId === undefined || projectId === undefined) return
    const place = newTaskPlace()
    if (place.draftKey !== null && place.environmentId === environmentId && place.projectId === projectId)
      return
    beginNewTask({ environmentId, id: projectId })
  }, [environmentId, projectId])
  return { target, project }
}
