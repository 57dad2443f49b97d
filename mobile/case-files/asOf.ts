import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useState } from "react"
import type { Known } from "../connection/cachedQuery"
import { useReachability } from "../connection/computers/reachability"
import { useLasting } from "../theme/time/useLasting"
import { whyUnread } from "./cache/caseFileErrors"

/** Describes content that the phone has kept, and that may have changed on its computer since. */
export interface AsOf {
  /** When the content came from the computer, in ISO 8601. */
  readonly savedAt: string
  /** Why nothing newer came. Null where the computer was not reached. */
  readonly why: string | null
}

/** How long the newest version may take before the lawyer is told that she sees an old one. */
export const PATIENCE_MS = 5000

/**
 * How old a kept answer is. Null for a new answer, and while a new one may come within `PATIENCE_MS`. Once the lawyer has been told
 * that it is old, this is not taken back before the new answer is there.
 */
export const useAsOf = (environmentId: EnvironmentId, known: Known<unknown> | undefined): AsOf | null => {
  const isOld = known !== undefined && known.answer !== null && known.isFromCache
  const isLate = useLasting(isOld, PATIENCE_MS)
  const isAway = useReachability(environmentId) === "away"
  const [wasTold, setWasTold] = useState(false)
  const isTold = isOld && (wasTold || isLate || isAway || known.error !== null)
  if (isTold !== wasTold) setWasTold(isTold)
  if (!isTold || known.fetchedAt === null) return null
  const { error, fetchedAt } = known
  return { savedAt: fetchedAt, why: error === null ? null : whyUnread(error) }
}
