import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { makePasses } from "@quarnix/shared/passes"
import { tabEnvironmentsAtom } from "../../connection/computers/tabEnvironments"
import { nameCaseAtom } from "../../connection/environmentProjects"
import { showCaptureNotice } from "../captureState"
import { fileNoteOnComputer, transcribeOnComputer } from "../notes/captureOnComputer"
import { drainCaptureOutbox } from "../notes/drainCaptureOutbox"
import { type QueuedCaptureNote, withoutComputer } from "../notes/queuedNote"
import {
  loadQueuedNotes,
  ownNotesAtom,
  readQueuedAudio,
  removeQueuedNote,
  saveQueuedNote,
  storeLeftNotes
} from "../notes/queuedNotes"
import { captureTargetsAtom } from "../targets/captureTargetsAtom"

export const ownNotes = (): ReadonlyArray<QueuedCaptureNote> => appAtomRegistry.get(ownNotesAtom)

/**
 * A computer may have been removed while it was filing a note, or just before the app ended. Such a note would wait for it for
 * ever, and the lawyer would not see it.
 */
const releaseNotes = async () => {
  const { environments, isBeingRead = false } = appAtomRegistry.get(tabEnvironmentsAtom)
  if (isBeingRead) return
  const isHere = new Set<string>(environments.map(({ environmentId }) => environmentId))
  for (const note of ownNotes()) {
    const { environmentId, problem } = note
    if (environmentId !== null && problem === null && !isHere.has(environmentId))
      await saveQueuedNote(withoutComputer(note))
  }
}

/** Files the notes that wait, as far as computers take them. */
export const runDrain = makePasses(async () => {
  // Loaded first: a note that was filed while they are being read would reappear.
  await loadQueuedNotes().catch(() => undefined)
  await storeLeftNotes().catch(() => undefined)
  await releaseNotes().catch(() => undefined)
  await drainCaptureOutbox(ownNotes(), appAtomRegistry.get(captureTargetsAtom), {
    readAudio: readQueuedAudio,
    transcribe: transcribeOnComputer,
    file: async (environmentId, input) => {
      const result = await fileNoteOnComputer(environmentId, input)
      if (result.outcome !== "filed") return result
      const projectTitle = appAtomRegistry.get(nameCaseAtom(environmentId))(
        result.projectId,
        result.projectTitle
      )
      return { ...result, projectTitle }
    },
    save: saveQueuedNote,
    remove: removeQueuedNote,
    notify: showCaptureNotice
  })
})
