import { isReachedSoon } from "@quarnix/client-runtime/connection/presentation"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useEnvironmentPresentation } from "./environments"

export type Reachability = "here" | "soon" | "away"

/**
 * "soon" while the computer is being connected and nothing has failed yet: a question would fail, but nobody is told that it is
 * away.
 */
export const useReachability = (environmentId: EnvironmentId): Reachability => {
  const { isReady, presentation } = useEnvironmentPresentation(environmentId)
  if (presentation === null) return isReady ? "away" : "soon"
  if (presentation.connection.phase === "connected") return "here"
  return isReachedSoon(presentation.connection) ? "soon" : "away"
}
