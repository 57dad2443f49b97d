import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useEnvironmentPresentation } from "../../../connection/computers/environments"
import { isReachedSoon } from "../../../feed/contentPresentation"

/** A question to a computer that is there "soon" would fail at once. One that is "away" says why. */
export const useReachability = (environmentId: EnvironmentId): "here" | "soon" | "away" => {
  const { isReady, presentation } = useEnvironmentPresentation(environmentId)
  if (presentation?.connection.phase === "connected") return "here"
  return !isReady || (presentation !== null && isReachedSoon(presentation.connection)) ? "soon" : "away"
}
