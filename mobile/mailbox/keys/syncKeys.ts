import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Atom from "effect/reactivity/Atom"
import { computerMethod } from "../../connection/computerMethod"
import { environmentCatalog } from "../../connection/environmentCatalog"
import { listRelayPairingMetadata } from "../../persistence/connections/relayPairings"
import { secureStorage } from "../../platform/storage/secrets/secureStorage"
import { createSyncKeyStore, type SyncKeys } from "./syncKeyStore"

const getKey = computerMethod(WS_METHODS.veskoraSyncGetKey)

export const isPaired = (environmentId: string): boolean =>
  appAtomRegistry.get(environmentCatalog.catalogValueAtom).entries.has(EnvironmentId.make(environmentId))

/** The keys of all computers. Null until they have been read. A computer with a key can be used while it is away. */
export const syncKeysAtom = Atom.make<SyncKeys | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:sync-keys")
)

export const syncKeyStore = createSyncKeyStore({
  storage: secureStorage,
  ask: (environmentId) => getKey(EnvironmentId.make(environmentId), {}),
  isPaired,
  pairedWith: (did) => listRelayPairingMetadata().find((pairing) => pairing.did === did)?.environmentId,
  now: Date.now,
  onChange: (keys) => appAtomRegistry.set(syncKeysAtom, keys)
})
