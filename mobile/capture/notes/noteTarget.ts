import { type CaptureTarget, pickCaptureTarget } from "../../frame/capture/captureTargets"
import type { QueuedCaptureNote } from "./queuedNote"

const MINUTE_MS = 60_000
const LONGEST_WAIT_MINUTES = 60

/** Doubles with each refusal, because every try sends the whole recording. */
const waitAfter = (times: number) => Math.min(LONGEST_WAIT_MINUTES, 2 ** (times - 1)) * MINUTE_MS

/** Remembers that this computer could not write the note down. */
export const withRefusal = (
  note: QueuedCaptureNote,
  environmentId: string,
  now: number
): QueuedCaptureNote => {
  const times = (note.refusals[environmentId]?.times ?? 0) + 1
  return { ...note, refusals: { ...note.refusals, [environmentId]: { times, at: now } } }
}

/**
 * The computer that can take the note right now. A computer that could not transcribe it is asked again after a growing pause. If
 * no computer was chosen for the note, another one may do it meanwhile.
 */
export const noteTarget = (
  targets: ReadonlyArray<CaptureTarget>,
  { environmentId, refusals, text }: QueuedCaptureNote,
  now: number
): CaptureTarget | null => {
  const isDue = ({ environmentId: id }: CaptureTarget) => {
    const refusal = refusals[id]
    // If the clock was set back, the note does not have to wait.
    return refusal === undefined || now < refusal.at || now - refusal.at >= waitAfter(refusal.times)
  }
  const asked = text === null ? targets.filter(isDue) : targets
  return pickCaptureTarget(asked, environmentId, { connected: true, notes: true, voice: text === null })
}
