import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { makePasses } from "@quarnix/shared/passes"
import { environmentCatalog } from "../../connection/environmentCatalog"
import { nameCaseAtom } from "../../connection/environmentProjects"
import { showCaptureNews } from "../../frame/capture/captureState"
import { captureTargetsAtom } from "../../frame/capture/captureTargetsAtom"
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

export const ownNotes = (): ReadonlyArray<QueuedCaptureNote> => appAtomRegistry.get(ownNotesAtom)

/**
 * Whether the note's computer was removed. A computer that is missing because the list of computers could not be read yet does
 * not count.
 */
export const isComputerRemoved = ({ environmentId }: QueuedCaptureNote): boolean => {
  const { entries, isReady } = appAtomRegistry.get(environmentCatalog.catalogValueAtom)
  return environmentId !== null && isReady && !entries.has(EnvironmentId.make(environmentId))
}

/**
 * A computer may have been removed while it was filing a note, or just before the app ended. Such a note would wait for it for
 * ever, and the lawyer would not see it.
 */
const releaseNotes = async () => {
  for (const note of ownNotes()) {
    if (note.problem === null && isComputerRemoved(note)) await saveQueuedNote(withoutComputer(note))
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
    notify: showCaptureNews
  })
})
