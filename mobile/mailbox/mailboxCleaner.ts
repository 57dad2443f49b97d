import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { areComputersOpenAtom } from "../connection/computers/computersAccess"
import { offlineCommandOutbox } from "./commands/offlineCommands"
import { syncKeyStore } from "./keys/syncKeys"

/** Deletes the key of a removed computer, and the decisions that wait for it. */
export default (environmentId: EnvironmentId) =>
  Effect.tryPromise(async () => {
    await syncKeyStore.removeEnvironment(environmentId)
    // When another lawyer takes over the phone, all decisions stay. Each lawyer finds hers again when she signs in.
    if (appAtomRegistry.get(areComputersOpenAtom)) await offlineCommandOutbox.clearEnvironment(environmentId)
  })
