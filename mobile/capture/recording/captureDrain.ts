import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { makePasses } from "@quarnix/shared/passes"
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

/** Files the notes that wait, as far as computers take them. */
export const runDrain = makePasses(async () => {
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
})
