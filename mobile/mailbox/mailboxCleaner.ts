import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { areComputersOpenAtom } from "../connection/computers/computersAccess"
import { offlineCommandOutbox } from "./commands/offlineCommands"
import { syncKeyStore } from "./keys/syncKeys"

/** With a computer goes the key to what it published, and what waits for it. */
export default (environmentId: EnvironmentId) =>
  Effect.tryPromise(async () => {
    await syncKeyStore.removeEnvironment(environmentId)
    // A computer of another account is only taken off the phone. Its owner may come back, and has decided something.
    if (appAtomRegistry.get(areComputersOpenAtom)) await offlineCommandOutbox.clearEnvironment(environmentId)
  })
