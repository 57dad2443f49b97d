import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { getQueuedNotes, loadQueuedNotes, saveQueuedNote } from "./notes/queuedNotes"

/**
 * What was spoken for a removed computer is on no other device. It goes to any that its lawyer has, which finds the case
 * anew.
 */
export default (environmentId: EnvironmentId) =>
  Effect.tryPromise(async () => {
    await loadQueuedNotes()
    for (const note of getQueuedNotes()) {
      if (note.environmentId !== environmentId) continue
      await saveQueuedNote({
        ...note,
        environmentId: null,
        projectId: null,
        projectTitle: null,
        quiet: false
      })
    }
  })
