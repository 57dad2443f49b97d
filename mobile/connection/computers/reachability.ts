import { isReachedSoon } from "@quarnix/client-runtime/connection/presentation"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useEnvironmentPresentation } from "./environments"

export type Reachability = "here" | "soon" | "away"

/** A question to a computer that is there "soon" would fail at once, and its cases are not said to be out of reach. */
export const useReachability = (environmentId: EnvironmentId): Reachability => {
  const { isReady, presentation } = useEnvironmentPresentation(environmentId)
  if (presentation?.connection.phase === "connected") return "here"
  return !isReady || (presentation !== null && isReachedSoon(presentation.connection)) ? "soon" : "away"
}
