import { makeTurns } from "@quarnix/shared/turns"
import type { RecordedSound, Recorder, RecordingRequest } from "./recorder"

/** Ends the recording and gives its sound, or null if nothing was recorded. */
type CloseMicrophone = () => Promise<RecordedSound | null>

/** A device refuses a recording while another one is still being stopped, so the next one waits for that. */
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
