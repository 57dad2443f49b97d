import { AAC_FRAME_MS, aacFrames } from "@quarnix/shared/aacFrames.testing"
import type { Access } from "../device/access"
import { files } from "../storage/files/files"
import { aacDurationMs } from "./aacDuration"
import type { RecordedSound, Recorder } from "./recorder"
import { recordInTurn } from "./recordingTurns"

/** What the test's phone does when it is asked to record. */
export const microphone = {
  access: "granted" as Access,
  /** Resolves when the recorder is ready. */
  getReady: async (): Promise<void> => undefined,
  /** How many recordings are running. */
  openCount: 0,
  endByItself: (): void => undefined
}

const soundOf = (name: string): RecordedSound => ({
  path: `document/Audio/${name}.aac`,
  mimeType: "audio/aac"
})

/** Leaves what the system has written of a recording when the app ends. */
export const leaveRecording = (name: string, durationMs: number): Promise<void> =>
  files.write(soundOf(name).path, aacFrames(Math.floor(durationMs / AAC_FRAME_MS)))

export const recorder: Recorder = {
  requestAccess: async () => microphone.access,
  start: recordInTurn(async ({ name, onEnd }) => {
    await microphone.getReady()
    microphone.openCount += 1
    microphone.endByItself = onEnd
    return async () => {
      await Promise.resolve()
      microphone.openCount -= 1
      await leaveRecording(name, 5000)
      return soundOf(name)
    }
  }),
  recover: async (name) => {
    const stream = await files.readBytes(soundOf(name).path)
    return stream && { ...soundOf(name), durationMs: aacDurationMs(stream) }
  }
}
