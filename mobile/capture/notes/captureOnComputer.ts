import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { caseMaterialsAtom } from "../../cases/data/caseDetailAtoms"
import { computerMethod } from "../../connection/computerMethod"
import type { DrainOperations } from "./drainCaptureOutbox"

// An old computer takes its time over five minutes of speech.
const transcribe = computerMethod(WS_METHODS.veskoraVoiceTranscribe, "5 minutes")
const fileNote = computerMethod(WS_METHODS.veskoraCaptureNote, "30 seconds")

/** Has a computer write down speech, also speech that is no note. Rejects with the computer's own error. */
export const transcribeOnComputer: DrainOperations["transcribe"] = (environmentId, input) =>
  transcribe(EnvironmentId.make(environmentId), input)

export const fileNoteOnComputer: DrainOperations["file"] = async (id, input) => {
  const environmentId = EnvironmentId.make(id)
  const result = await fileNote(environmentId, input)
  // The materials of the case may be on the screen, where the new note would be missing.
  if (result.outcome === "filed") {
    const { projectId } = result
    appAtomRegistry.refresh(caseMaterialsAtom({ environmentId, input: { projectId } }))
  }
  return result
}
