import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { showCaptureNotice } from "./captureState"
import { COMPUTER_REMOVED } from "./notes/queuedNote"
import { getQueuedNotes, loadQueuedNotes, saveQueuedNote } from "./notes/queuedNotes"
import { ownNotes } from "./recording/captureDrain"

/**
 * Notes for a removed computer are stored on this phone only, so they are kept. Those of a case wait until it is
 * there again, or for the lawyer: what was said for one client, another computer might file with the next.
 */
export default (environmentId: EnvironmentId) =>
  Effect.tryPromise(async () => {
    await loadQueuedNotes()
    for (const note of getQueuedNotes()) {
      if (note.environmentId !== environmentId) continue
      await saveQueuedNote(
        note.projectId === null ? { ...note, environmentId: null } : { ...note, problem: COMPUTER_REMOVED }
      )
    }
    const isLeft = ownNotes().some((note) => note.environmentId === environmentId)
    if (isLeft) showCaptureNotice("这台电脑的随记还没归案，留在「我的」里", "error")
  })
