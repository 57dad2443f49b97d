import { makeTurns } from "@quarnix/shared/turns"
import type { RecordedSound, Recorder, RecordingRequest } from "./recorder"

/** Ends what was opened, and gives what came of it. */
type CloseMicrophone = () => Promise<RecordedSound | null>

/**
 * There is one microphone. A recording that is begun while the one before is still being put away waits for that, or the
 * device would refuse it.
 */
export const recordInTurn = (
  open: (request: RecordingRequest) => Promise<CloseMicrophone>
): Recorder["start"] => {
  const inTurn = makeTurns()
  return (request) =>
    new Promise((resolve, reject) => {
      const record = async () => {
        const close = await open(request)
        await new Promise<void>((isOver) => {
          let stopped: Promise<RecordedSound | null> | undefined
          resolve({ stop: () => (stopped ??= close().finally(isOver)) })
        })
      }
      inTurn(record).catch(reject)
    })
}
