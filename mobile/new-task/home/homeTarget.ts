import type { HomeConversationTarget } from "../../connection/computers/computerPreferences"
import { WORKBENCH_PROJECT_ID } from "../../connection/workbenchProject"

const QUICK: HomeConversationTarget = { kind: "quick" }

/** If the computer gets all conversations of the phone anyway, a question without a case is asked on the phone. */
export const homeTargetWithoutV2Workbench = (
  target: HomeConversationTarget,
  syncing: ReadonlySet<string>
): HomeConversationTarget => {
  if (target.kind === "quick" || !syncing.has(target.environmentId)) return target
  return target.projectId === undefined || target.projectId === WORKBENCH_PROJECT_ID ? QUICK : target
}

export interface HomeComputers {
  /** True while nothing is known of any computer yet. */
  readonly loading: boolean
  readonly hasConnections: boolean
  readonly environments: ReadonlyArray<{ readonly environmentId: string; readonly connected: boolean }>
}

/** Where a conversation goes whose computer was removed. */
export const homeTargetAfterComputerRemoval = (
  target: HomeConversationTarget,
  { environments, hasConnections, loading }: HomeComputers
): HomeConversationTarget => {
  if (target.kind === "quick" || loading) return target
  if (!hasConnections) return QUICK
  const isThere = environments.some(({ environmentId }) => environmentId === target.environmentId)
  const next = environments.find(({ connected }) => connected) ?? environments[0]
  return isThere || next === undefined ? target : { kind: "computer", environmentId: next.environmentId }
}

/** Where the next question is asked. Returns the `chosen` record itself while that is possible. */
export const settledHomeTarget = (
  chosen: HomeConversationTarget | undefined,
  syncing: ReadonlySet<string>,
  computers: HomeComputers
): HomeConversationTarget => {
  const here = homeTargetWithoutV2Workbench(chosen ?? QUICK, syncing)
  return homeTargetWithoutV2Workbench(homeTargetAfterComputerRemoval(here, computers), syncing)
}
