import type { PreparedConnection } from "@quarnix/client-runtime/connection/preparedConnection"
import {
  connectionCatalogDisplayUrl,
  type ConnectionPresentation
} from "@quarnix/client-runtime/connection/presentation"
import type { ConnectionCatalogEntry } from "@quarnix/client-runtime/connection/registrations"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import * as Atom from "effect/reactivity/Atom"
import { relayPairingsAtom } from "../../persistence/connections/relayPairings"
import type { EnvironmentPresentation } from "./environmentPresentation"
import type { SavedRemoteConnection } from "./savedRemoteConnection"

interface EnvironmentRuntimeState {
  readonly connectionState: ConnectionPresentation["phase"]
  readonly connectionError: string | null
  readonly connectionErrorTraceId: string | null
  readonly connectionBlockedReason: ConnectionPresentation["blockedReason"]
  readonly serverConfig: ServerConfig | null
}

const originOf = (url: string): string => {
  const { host, protocol } = new URL(url)
  return `${protocol}//${host}`
}

const savedConnection = (
  { environmentId, label }: ConnectionCatalogEntry["target"],
  displayUrl: string,
  isRelayManaged: boolean,
  prepared: PreparedConnection | null
): SavedRemoteConnection => {
  const authorization = prepared?.httpAuthorization ?? null
  return {
    environmentId,
    environmentLabel: label,
    pairingUrl: displayUrl,
    displayUrl,
    httpBaseUrl: prepared?.httpBaseUrl ?? displayUrl,
    wsBaseUrl: prepared === null ? displayUrl.replace(/^http/, "ws") : originOf(prepared.socketUrl),
    bearerToken: authorization?._tag === "Bearer" ? authorization.token : null,
    authenticationMethod: isRelayManaged ? "dpop" : "bearer",
    ...(isRelayManaged && { relayManaged: true }),
    ...(isRelayManaged && authorization?._tag === "Dpop" && { dpopAccessToken: authorization.accessToken })
  }
}

/**
 * How each computer is reached, and how it is. Each record stays the same object until what it says changes, however
 * often the presentation behind it is made anew.
 */
export const createRemoteEnvironmentProjectionAtoms = ({
  preparedConnectionAtom,
  presentationAtom,
  serverConfigAtom
}: {
  readonly presentationAtom: (environmentId: EnvironmentId) => Atom.Atom<EnvironmentPresentation | null>
  readonly preparedConnectionAtom: (environmentId: EnvironmentId) => Atom.Atom<PreparedConnection | null>
  readonly serverConfigAtom: (environmentId: EnvironmentId) => Atom.Atom<ServerConfig | null>
}) => ({
  savedConnectionAtom: Atom.family((environmentId: EnvironmentId) => {
    const entryAtom = Atom.make((get) => get(presentationAtom(environmentId))?.entry)
    const isRelayPairedAtom = Atom.make((get) => get(relayPairingsAtom)?.has(environmentId) === true)
    return Atom.make((get): SavedRemoteConnection | null => {
      const entry = get(entryAtom)
      if (entry === undefined) return null
      return savedConnection(
        entry.target,
        connectionCatalogDisplayUrl(entry) ?? "",
        entry.target._tag === "RelayConnectionTarget" || get(isRelayPairedAtom),
        get(preparedConnectionAtom(environmentId))
      )
    }).pipe(Atom.withLabel(`mobile:saved-connection:${environmentId}`))
  }),
  runtimeStateAtom: Atom.family((environmentId: EnvironmentId) => {
    const connectionAtom = Atom.make((get) => get(presentationAtom(environmentId))?.connection)
    return Atom.make((get): EnvironmentRuntimeState | null => {
      const connection = get(connectionAtom)
      if (connection === undefined) return null
      return {
        connectionState: connection.phase,
        connectionError: connection.error,
        connectionErrorTraceId: connection.traceId,
        connectionBlockedReason: connection.blockedReason,
        serverConfig: get(serverConfigAtom(environmentId))
      }
    }).pipe(Atom.withLabel(`mobile:environment-runtime-state:${environmentId}`))
  })
})
