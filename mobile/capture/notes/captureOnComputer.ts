import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { caseMaterialsAtom } from "../../cases/data/caseDetailAtoms"
import { computerMethod } from "../../connection/computerMethod"
import { isBreak } from "../../connection/computers/acrossBreaks"
import { captureErrorInfo } from "./captureFailure"
import type { DrainOperations } from "./drainCaptureOutbox"

// An old computer takes its time over five minutes of speech.
const transcribe = computerMethod(WS_METHODS.veskoraVoiceTranscribe, "5 minutes")
const fileNote = computerMethod(WS_METHODS.veskoraCaptureNote, "30 seconds")

/** Has a computer write down speech, also speech that is no note. Rejects with the computer's own error. */
export const transcribeOnComputer: DrainOperations["transcribe"] = (environmentId, input) =>
  transcribe(EnvironmentId.make(environmentId), input)

/** The pauses between attempts. They grow, because each attempt sends the whole recording. */
const PAUSES_MS = [1000, 3000, 6000, 12_000]

/**
 * Like `transcribeOnComputer`, for a screen that waits for the text. Tries again when the phone changes networks, or while the
 * computer is still busy with another recording.
 */
export const transcribeSoon: DrainOperations["transcribe"] = async (environmentId, input) => {
  for (const pauseMs of PAUSES_MS) {
    try {
      return await transcribeOnComputer(environmentId, input)
    } catch (error) {
      if (!isBreak(error) && captureErrorInfo(error).reason !== "busy") throw error
      await new Promise((resolve) => setTimeout(resolve, pauseMs))
    }
  }
  return transcribeOnComputer(environmentId, input)
}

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
