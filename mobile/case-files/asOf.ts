import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { Known } from "../connection/cachedQuery"
import { useReachability } from "../connection/computers/reachability"
import { useLasting } from "../theme/time/useLasting"
import { whyUnread } from "./cache/caseFileErrors"

/** Something that its computer has not just said, and that may have changed there since. */
export interface AsOf {
  /** When it was like this, in ISO 8601. */
  readonly savedAt: string
  /** Why nothing newer came. Null where the computer was not reached. */
  readonly why: string | null
}

/** So long the newest may take before one is told that it is not there. */
export const PATIENCE_MS = 5000

/** Null while what is shown of a computer is what that says now, or may be so in a moment. */
export const useAsOf = (environmentId: EnvironmentId, known: Known<unknown> | undefined): AsOf | null => {
  const isOld = known !== undefined && known.answer !== null && known.isFromCache
  const isLate = useLasting(isOld, PATIENCE_MS)
  const isAway = useReachability(environmentId) === "away"
  if (!isOld || known.fetchedAt === null) return null
  const { error, fetchedAt } = known
  return isLate || isAway || error !== null
    ? { savedAt: fetchedAt, why: error === null ? null : whyUnread(error) }
    : null
}
