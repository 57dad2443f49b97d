import { useAtomValue } from "@effect/atom-react/Hooks"
import { useWorkspaceState } from "../connection/computers/environments"
import { environmentShellSummaryAtom } from "../connection/environmentShells"
import { oldestContactAtom } from "../connection/lastContact"
import { useNow } from "../theme/time/useNow"
import { freshnessText } from "./freshnessText"

/** What the list of conversations says of its age, or null while it is up to date. */
export const useFreshness = (): string | null =>
  freshnessText(
    useAtomValue(environmentShellSummaryAtom),
    useWorkspaceState().state,
    useAtomValue(oldestContactAtom),
    useNow()
  )
