import {
  AVAILABLE_CONNECTION_STATE,
  type ConnectionState
} from "@quarnix/client-runtime/connection/connectionState"
import {
  connectionCatalogDisplayUrl,
  type ConnectionPresentation,
  presentConnectionState
} from "@quarnix/client-runtime/connection/presentation"
import type { ConnectionCatalogEntry } from "@quarnix/client-runtime/connection/registrations"
import {
  isRelayOnlyBackendOrigin,
  type RelayPairingMetadata
} from "@quarnix/client-runtime/relay/relayPairing"
import type { EnvironmentCatalog } from "@quarnix/client-runtime/state/environmentCatalogAtoms"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"

/** A paired computer, how its connection is, and what it says of itself. */
export interface EnvironmentPresentation {
  readonly entry: ConnectionCatalogEntry
  readonly connection: ConnectionPresentation
  readonly serverConfig: ServerConfig | null
}

export interface PresentedEnvironment extends EnvironmentPresentation {
  readonly environmentId: EnvironmentId
  /** The computer's short name, for places that it shares with something else, such as a case. */
  readonly label: string
  /** The computer's name where computers are listed, chosen or removed. */
  readonly fullName: string
  /** The address to show. Null for a computer that has no address of its own. */
  readonly displayUrl: string | null
  /** True if the computer is reached through the relay. */
  readonly relayManaged: boolean
  /** True if the computer can only be reached through the relay. */
  readonly relayOnly: boolean
}

/** How a paired computer is shown until its supervisor says anything: it is connected as soon as the app starts. */
const ABOUT_TO_CONNECT: ConnectionPresentation = {
  phase: "connecting",
  error: null,
  traceId: null,
  blockedReason: null
}

const presentState = (state: ConnectionState): ConnectionPresentation =>
  state === AVAILABLE_CONNECTION_STATE ? ABOUT_TO_CONNECT : presentConnectionState(state)

const FIELDS = ["phase", "error", "traceId", "blockedReason"] as const

const connectionsEqual = (a: ConnectionPresentation, b: ConnectionPresentation) =>
  FIELDS.every((field) => a[field] === b[field])

type Presentations = ReadonlyMap<EnvironmentId, EnvironmentPresentation>

/** Whether both hold the very same objects. */
export const mapsEqual = (a: ReadonlyMap<unknown, unknown>, b: ReadonlyMap<unknown, unknown>): boolean =>
  a.size === b.size && [...a].every(([key, value]) => b.get(key) === value)

/** The presentations are the same objects, and their map the same map, for as long as nothing in them changes. */
export const createEnvironmentPresentationAtoms = ({
  catalogValueAtom,
  serverConfigValueAtom,
  stateAtom
}: {
  readonly catalogValueAtom: Atom.Atom<EnvironmentCatalog>
  readonly stateAtom: (
    environmentId: EnvironmentId
  ) => Atom.Atom<AsyncResult.AsyncResult<ConnectionState, unknown>>
  readonly serverConfigValueAtom: (environmentId: EnvironmentId) => Atom.Atom<ServerConfig | null>
}) => {
  const presentationAtom = Atom.family((environmentId: EnvironmentId) => {
    const entryAtom = Atom.make((get) => get(catalogValueAtom).entries.get(environmentId))
    // A connection goes through many states that look the same.
    const connectionAtom = Atom.make((get) =>
      presentState(AsyncResult.getOrElse(get(stateAtom(environmentId)), () => AVAILABLE_CONNECTION_STATE))
    ).pipe(Atom.withEquality(connectionsEqual))
    return Atom.make((get): EnvironmentPresentation | null => {
      const entry = get(entryAtom)
      if (entry === undefined) return null
      return {
        entry,
        connection: get(connectionAtom),
        serverConfig: get(serverConfigValueAtom(environmentId))
      }
    }).pipe(Atom.withLabel(`environment-presentation:${environmentId}`))
  })
  const presentationsAtom = Atom.make((get): Presentations => {
    const presentations = new Map<EnvironmentId, EnvironmentPresentation>()
    for (const environmentId of get(catalogValueAtom).entries.keys()) {
      const presentation = get(presentationAtom(environmentId))
      if (presentation !== null) presentations.set(environmentId, presentation)
    }
    return presentations
  }).pipe(Atom.withEquality(mapsEqual), Atom.withLabel("environment-presentations"))
  return { presentationAtom, presentationsAtom }
}

export const projectEnvironmentPresentation = (
  environmentId: EnvironmentId,
  presentation: EnvironmentPresentation,
  relayPairing?: RelayPairingMetadata
): PresentedEnvironment => {
  const { target } = presentation.entry
  const displayUrl = connectionCatalogDisplayUrl(presentation.entry)
  return {
    ...presentation,
    environmentId,
    label: target.label,
    fullName: target.label,
    displayUrl,
    relayManaged: target._tag === "RelayConnectionTarget" || relayPairing !== undefined,
    relayOnly: relayPairing?.relayOnly === true || isRelayOnlyBackendOrigin(displayUrl ?? "")
  }
}
