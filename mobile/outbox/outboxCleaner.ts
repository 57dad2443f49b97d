import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { clearComposerDraftsEnvironment } from "./drafts/draftOperations"
import { clearThreadOutboxEnvironment } from "./queue/removeQueuedMessages"

/** What was typed for a computer, and what waits for it, goes with the computer. */
export default (environmentId: EnvironmentId) =>
  Effect.tryPromise(async () => {
    // The drafts first: that of a waiting task is found by its message.
    await clearComposerDraftsEnvironment(environmentId)
    await clearThreadOutboxEnvironment(environmentId)
  })
