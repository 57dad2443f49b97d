import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { getAccountUserId } from "../../account/accountSession"
import { showCaptureNotice } from "../captureState"
import { fileNoteOnComputer, transcribeOnComputer } from "../notes/captureOnComputer"
import { drainCaptureOutbox } from "../notes/drainCaptureOutbox"
import type { QueuedCaptureNote } from "../notes/queuedNote"
import {
  getQueuedNotes,
  loadQueuedNotes,
  readQueuedAudio,
  removeQueuedNote,
  saveQueuedNote
} from "../notes/queuedNotes"
import { captureTargetsAtom } from "../targets/captureTargetsAtom"

/** Nobody's note is filed by another lawyer who has the phone. */
export const ownNotes = (): ReadonlyArray<QueuedCaptureNote> => {
  const account = getAccountUserId()
  if (account === null) return []
  return getQueuedNotes().filter(({ accountId }) => accountId === null || accountId === account)
}

const pass = async () => {
  // A note that is filed while they are read would be back with them.
  await loadQueuedNotes().catch(() => undefined)
  await drainCaptureOutbox(ownNotes(), appAtomRegistry.get(captureTargetsAtom), {
    readAudio: readQueuedAudio,
    transcribe: transcribeOnComputer,
    file: fileNoteOnComputer,
    save: saveQueuedNote,
    remove: removeQueuedNote,
    notify: showCaptureNotice
  })
}

let isRunning = false
let isAskedAgain = false

/** One pass at a time. Whoever comes meanwhile has another one after it, for what that has not seen. */
export const runDrain = async (): Promise<void> => {
  isAskedAgain = true
  if (isRunning) return
  isRunning = true
  try {
    while (isAskedAgain) {
      isAskedAgain = false
      await pass()
    }
  } finally {
    isRunning = false
  }
}
