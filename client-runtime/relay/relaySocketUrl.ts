import type { AuthClientPresentationMetadata } from "@quarnix/contracts/environment/authorization"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { environmentSocketUrl } from "../authorization/environmentSocketUrl.ts"

/**
 * The address of a socket that goes over the relay. It is never connected to: it only says which computer is
 * meant, whatever the computer's own address has become.
 */
export const relaySocketUrl = (
  wsBaseUrl: string,
  environmentId: EnvironmentId,
  metadata: AuthClientPresentationMetadata
): string => {
  const url = new URL(environmentSocketUrl(wsBaseUrl, { metadata, connectionMethod: "direct" }))
  url.searchParams.set("relay", "1")
  url.searchParams.set("environmentId", environmentId)
  return url.toString()
}

/** The computer that the address of a relayed socket means. Null for a socket that goes to the computer itself. */
export const relayedComputer = (socketUrl: string): EnvironmentId | null => {
  const { searchParams } = new URL(socketUrl)
  const environmentId = searchParams.get("environmentId")
  return searchParams.get("relay") === "1" && environmentId ? EnvironmentId.make(environmentId) : null
}
