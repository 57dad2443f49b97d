import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { showCaptureNotice } from "../frame/capture/captureState"
import { withoutComputer } from "./notes/queuedNote"
import { getQueuedNotes, loadQueuedNotes, saveQueuedNote } from "./notes/queuedNotes"
import { ownNotes } from "./recording/captureDrain"

/** Keeps the notes for a removed computer: they are stored on this phone only. */
export default (environmentId: EnvironmentId) =>
  Effect.tryPromise(async () => {
    await loadQueuedNotes()
    for (const note of getQueuedNotes()) {
      if (note.environmentId !== environmentId) continue
      await saveQueuedNote(withoutComputer(note))
    }
    const isLeft = ownNotes().some((note) => note.environmentId === environmentId)
    if (isLeft) showCaptureNotice("这台电脑的随记还没归案，留在「我的」里", "error")
  })
