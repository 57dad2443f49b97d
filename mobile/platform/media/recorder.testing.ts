import type { Access } from "../device/access"
import { files } from "../storage/files/files"
import type { Recorder, RecordedSound } from "./recorder"
import { recordInTurn } from "./recordingTurns"

/** What the test's phone does when it is asked to record. */
export const microphone = {
  access: "granted" as Access,
  /** Resolves when the recorder is ready. */
  getReady: async (): Promise<void> => undefined,
  /** How many are recording right now. */
  openCount: 0,
  endByItself: (): void => undefined
}

export const recorder: Recorder = {
  requestAccess: async () => microphone.access,
  start: recordInTurn(async ({ onEnd }) => {
    await microphone.getReady()
    microphone.openCount += 1
    microphone.endByItself = onEnd
    return async (): Promise<RecordedSound> => {
      await Promise.resolve()
      microphone.openCount -= 1
      const path = `cache/Audio/${Date.now()}.m4a` as const
      await files.write(path, new Uint8Array([1, 2, 3]))
      return { path, mimeType: "audio/mp4" }
    }
  })
}
