import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { serverEnvironment } from "../../connection/environmentServers"
import { relayPairingsAtom } from "../../persistence/connections/relayPairings"
import { syncKeysAtom } from "../keys/syncKeys"
import { resolveOfflineCommandPeer } from "./commandPeer"

/** Whether a computer takes decisions while it is away. */
export const takesCommandsAsleepAtom = Atom.family((environmentId: string) =>
  Atom.make((get) => {
    // Read only to follow their changes, because the peer depends on them.
    get(relayPairingsAtom)
    const config = get(serverEnvironment.configValueAtom(EnvironmentId.make(environmentId)))
    const publishes = (config?.environment.capabilities.veskoraOfflineSync?.version ?? 0) >= 1
    const hasKey = get(syncKeysAtom)?.some((key) => key.environmentId === environmentId) ?? false
    return (publishes || hasKey) && resolveOfflineCommandPeer(environmentId) !== null
  }).pipe(Atom.withLabel(`mobile:takes-commands-asleep:${environmentId}`))
)
