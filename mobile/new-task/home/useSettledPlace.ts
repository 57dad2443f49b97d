import { useAtomValue } from "@effect/atom-react/Hooks"
import { useWorkspaceState } from "../../connection/computers/environments"
import { placeOf, type QuestionPlace, targetOf } from "../../outbox/drafts/questions"
import { relayPairingsAtom } from "../../persistence/connections/relayPairings"
import { convSyncV2EnvironmentIds } from "../../quick-chat/conversations/syncingComputers"
import { settledHomeTarget } from "./homeTarget"

/** Where a question can be asked that was to go to `place`: elsewhere, if its computer was removed. */
export const useSettledPlace = (place: QuestionPlace | undefined): QuestionPlace | undefined => {
  const syncing = convSyncV2EnvironmentIds(useAtomValue(relayPairingsAtom)?.values() ?? [])
  const { environments, state } = useWorkspaceState()
  if (place === undefined) return undefined
  return placeOf(
    settledHomeTarget(targetOf(place), syncing, {
      loading: state.isLoadingConnections,
      hasConnections: state.hasConnections,
      environments: environments.map(({ connectionState, environmentId }) => ({
        environmentId,
        connected: connectionState === "connected"
      }))
    })
  )
}
