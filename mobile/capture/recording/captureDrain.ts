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
  saveQueuedNote,
  storeLeftNotes
} from "../notes/queuedNotes"
import { captureTargetsAtom } from "../targets/captureTargetsAtom"

/** The notes of the lawyer who is signed in. Those of others wait for their account. */
export const ownNotes = (): ReadonlyArray<QueuedCaptureNote> => {
  const account = getAccountUserId()
  if (account === null) return []
  return getQueuedNotes().filter(({ accountId }) => accountId === null || accountId === account)
}

const pass = async () => {
  // Loaded first: a note that was filed while they are being read would reappear.
  await loadQueuedNotes().catch(() => undefined)
  await storeLeftNotes().catch(() => undefined)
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

/** One pass runs at a time. A call during a pass is followed by another one, for what has changed since it began. */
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
