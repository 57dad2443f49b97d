import { useAtomValue } from "@effect/atom-react/Hooks"
import { useWorkspaceState } from "../connection/computers/environments"
import { environmentShellSummaryAtom } from "../connection/environmentShells"
import { sharedAgeAtom } from "../connection/sharedAge"
import { useNow } from "../theme/time/useNow"
import { freshnessText } from "./freshnessText"

/** What the list of conversations says of its age, or null while it is up to date. */
export const useFreshness = (): string | null => {
  const { at, older } = useAtomValue(sharedAgeAtom)
  return freshnessText(
    useAtomValue(environmentShellSummaryAtom),
    useWorkspaceState().state,
    at,
    useNow(),
    older
  )
}
