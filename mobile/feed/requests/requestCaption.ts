import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useReachability } from "../../connection/computers/reachability"
import { useLastContact } from "../../connection/lastContact"
import { relativeTime } from "../../theme/time/relativeTime"
import { useNow } from "../../theme/time/useNow"

/**
 * What stands over a request, such as "需要你批准". While its computer is away, it also says as of when: the request may have
 * been answered on another device since.
 */
export const useRequestCaption = (environmentId: EnvironmentId, caption: string): string => {
  const now = useNow()
  const lastContactAt = useLastContact(environmentId)
  const isAway = useReachability(environmentId) === "away"
  return isAway && lastContactAt !== null
    ? `${relativeTime(lastContactAt, now)}${caption}，可能已处理`
    : caption
}
