import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { getQueuedNotes, loadQueuedNotes, saveQueuedNote } from "./notes/queuedNotes"

/**
 * Notes for a removed computer are stored on this phone only, so they are kept. They go to any other computer, which
 * finds their case anew.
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
