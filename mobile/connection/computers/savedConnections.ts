import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { environmentSession } from "../environmentCatalog"
import { serverEnvironment } from "../environmentServers"
import { mapsEqual } from "./environmentPresentation"
import { environmentPresentations } from "./environments"
import { createRemoteEnvironmentProjectionAtoms } from "./remoteProjections"
import type { SavedRemoteConnection } from "./savedRemoteConnection"

export const remoteEnvironments = createRemoteEnvironmentProjectionAtoms({
  presentationAtom: environmentPresentations.presentationAtom,
  preparedConnectionAtom: environmentSession.preparedConnectionValueAtom,
  serverConfigAtom: serverEnvironment.configValueAtom
})

/** The saved computers, in the order in which they were paired. */
export const savedConnectionsByIdAtom = Atom.make(
  (get): ReadonlyMap<EnvironmentId, SavedRemoteConnection> => {
    const saved = new Map<EnvironmentId, SavedRemoteConnection>()
    for (const environmentId of get(environmentPresentations.presentationsAtom).keys()) {
      const connection = get(remoteEnvironments.savedConnectionAtom(environmentId))
      if (connection !== null) saved.set(environmentId, connection)
    }
    return saved
  }
).pipe(Atom.withEquality(mapsEqual), Atom.withLabel("mobile:saved-connections-by-id"))
