import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { offlineCommandOutbox } from "./commands/offlineCommands"
import { syncKeyStore } from "./keys/syncKeys"

/** With a computer goes the key to what it published, and what waits for it. */
export default (environmentId: EnvironmentId) =>
  Effect.tryPromise(async () => {
    await syncKeyStore.removeEnvironment(environmentId)
    await offlineCommandOutbox.clearEnvironment(environmentId)
  })
