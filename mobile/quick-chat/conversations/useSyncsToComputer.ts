import { useAtomValue } from "@effect/atom-react/Hooks"
import { relayPairingsAtom } from "../../persistence/relayPairings"
import { convSyncV2EnvironmentIds } from "./syncingComputers"

/** Whether some computer has what is asked on the phone, be it awake or not. */
export const useSyncsToComputer = (): boolean =>
  useAtomValue(relayPairingsAtom, (pairings) => convSyncV2EnvironmentIds(pairings?.values() ?? []).size > 0)
