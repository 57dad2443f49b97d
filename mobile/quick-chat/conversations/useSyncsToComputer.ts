import { useAtomValue } from "@effect/atom-react/Hooks"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useWorkspaceState } from "../../connection/computers/environments"
import { relayPairingsAtom } from "../../persistence/connections/relayPairings"
import { convSyncV2EnvironmentIds } from "./syncingComputers"

/** Whether some computer has what is asked on the phone, be it awake or not. */
export const useSyncsToComputer = (): boolean =>
  useAtomValue(relayPairingsAtom, (pairings) => convSyncV2EnvironmentIds(pairings?.values() ?? []).size > 0)

/** The computers that could take a quick conversation into a case right now. */
export const useSyncingEnvironmentIds = (): ReadonlySet<EnvironmentId> => {
  const pairings = useAtomValue(relayPairingsAtom)
  const { environments } = useWorkspaceState()
  const connected = new Set(
    environments.flatMap(({ connectionState, environmentId }) =>
      connectionState === "connected" ? [environmentId as string] : []
    )
  )
  return new Set([...convSyncV2EnvironmentIds(pairings?.values() ?? [])].filter((id) => connected.has(id)))
}
