import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { createEnvironmentRpcCommand } from "@quarnix/client-runtime/state/environmentCells"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { caseMaterialsAtom } from "../../cases/data/caseDetailAtoms"
import { asking } from "../../connection/asking"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import type { DrainOperations } from "./drainCaptureOutbox"

const transcribeCommand = createEnvironmentRpcCommand(connectionAtomRuntime, {
  label: "environment-command:veskora-voice:transcribe",
  tag: WS_METHODS.veskoraVoiceTranscribe,
  // An old computer takes its time over five minutes of speech.
  limit: "5 minutes"
})

const noteCommand = createEnvironmentRpcCommand(connectionAtomRuntime, {
  label: "environment-command:veskora-capture:note",
  tag: WS_METHODS.veskoraCaptureNote,
  limit: "30 seconds"
})

/** Also for speech that is no note. Rejects with the computer's own error. */
export const transcribeOnComputer: DrainOperations["transcribe"] = (environmentId, input) =>
  asking(EnvironmentId.make(environmentId), transcribeCommand)(input)

export const fileNoteOnComputer: DrainOperations["file"] = async (id, input) => {
  const environmentId = EnvironmentId.make(id)
  const result = await asking(environmentId, noteCommand)(input)
  // The materials of the case may be on the screen, where the new note would be missing.
  if (result.outcome === "filed") {
    const { projectId } = result
    appAtomRegistry.refresh(caseMaterialsAtom({ environmentId, input: { projectId } }))
  }
  return result
}
