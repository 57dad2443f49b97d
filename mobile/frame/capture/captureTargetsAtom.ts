import * as Atom from "effect/reactivity/Atom"
import { tabEnvironmentsAtom } from "../../connection/computers/tabEnvironments"
import { serverEnvironment } from "../../connection/environmentServers"
import { takesCommandsAsleepAtom } from "../../mailbox/commands/sleepingComputers"
import { type CaptureTarget, supportsCapture, supportsVoice } from "./captureTargets"

/** All computers in the order in which they were paired, each with what it can take. */
export const captureTargetsAtom = Atom.make((get): ReadonlyArray<CaptureTarget> => {
  const { environments } = get(tabEnvironmentsAtom)
  return environments.flatMap(({ connectionState, environmentId }) => {
    const capabilities = get(serverEnvironment.configValueAtom(environmentId))?.environment.capabilities
    const offlineSync = get(takesCommandsAsleepAtom(environmentId))
    const notes = supportsCapture(capabilities)
    const voice = supportsVoice(capabilities)
    return {
      environmentId,
      connected: connectionState === "connected",
      capture: notes || offlineSync,
      notes,
      voice,
      offlineSync,
      voiceLimits: (voice && capabilities?.veskoraVoiceTranscribe) || null
    }
  })
}).pipe(Atom.withLabel("mobile:capture-targets"))
