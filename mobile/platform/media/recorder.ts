import {
  AudioModule,
  getRecordingPermissionsAsync,
  type RecordingOptions,
  requestRecordingPermissionsAsync
} from "expo-audio"
import { activateKeepAwakeAsync, deactivateKeepAwake } from "expo-keep-awake"
import { type Access, requestAccess } from "../device/access"
import type { FilePath } from "../storage/files/filePath"
import { files } from "../storage/files/files"
import { aacDurationMs } from "./aacDuration"
import { recordInTurn } from "./recordingTurns"
import { soundLevel } from "./soundLevel"

/** A finished recording. The caller has to move or remove its file. */
export interface RecordedSound {
  readonly path: FilePath
  readonly mimeType: "audio/aac" | "audio/wav"
}

export interface MeasuredSound extends RecordedSound {
  readonly durationMs: number
}

export interface RecordingRequest {
  /** The name of this recording alone. `recover` finds the sound by it after a sudden end of the app. */
  readonly name: string
  /** Called several times a second with the loudness: from 0 for silence to 1. */
  readonly onLevel: (level: number) => void
  /**
   * Called when the recording has ended by itself: the file is full, or the microphone is gone. `stop` still gives what there is.
   */
  readonly onEnd: () => void
  /** Not even noise has been heard yet: a call or another app has the microphone. The recording goes on. */
  readonly onMute?: () => void
  /** The file becomes no larger. */
  readonly maxBytes?: number | undefined
}

export interface Recording {
  /** Ends the recording and gives its sound, or null if there is none. A second call gives the same answer. */
  readonly stop: () => Promise<RecordedSound | null>
}

/** The microphone, for speech. */
export interface Recorder {
  /** Asks the user if need be. On a phone the system's question counts as leaving the app. */
  readonly requestAccess: () => Promise<Access>
  /** Waits while the recording before is being stopped. Rejects while it goes on, and when the microphone cannot be used. */
  readonly start: (request: RecordingRequest) => Promise<Recording>
  /** What an earlier run of the app has recorded by this name, but for about the last second. Null where nothing is left. */
  readonly recover: (name: string) => Promise<MeasuredSound | null>
}

/**
 * Speech recognition needs no better quality. This format can be played even if the app ends while it is written; others need a
 * table at the end of the file. It is not in the cache, because the system may empty that while the lawyer speaks.
 */
const CAPTURE_RECORDING_OPTIONS = {
  extension: ".aac",
  directory: "document",
  sampleRate: 16_000,
  numberOfChannels: 1,
  bitRate: 48_000,
  isMeteringEnabled: true,
  android: { outputFormat: "aac_adts", audioEncoder: "aac" }
} as const satisfies Partial<RecordingOptions>

const soundOf = (name: string): RecordedSound => ({
  path: `document/Audio/${name}${CAPTURE_RECORDING_OPTIONS.extension}`,
  mimeType: "audio/aac"
})

/** For `maxFileSize`, the system counts only the sound itself, and not the header that it writes before each frame. */
const PART_OF_SOUND = 0.95

const POLL_MS = 100

/** In decibels. Every microphone hears more than that, but Android hands out silence while another app has it, and tells nobody. */
const NOTHING = -160

const MUTE_MS = 3000

/** Keeps the screen on. Nobody touches it while speaking, and once it is dark the system takes the microphone away. */
const STAYS_LIT = "recording"

const openRecorder = async (name: string, maxBytes: number | undefined) => {
  const { android, ...common } = CAPTURE_RECORDING_OPTIONS
  const recorder = new AudioModule.AudioRecorder({
    ...common,
    ...android,
    fileName: name,
    ...(maxBytes !== undefined && { maxFileSize: Math.floor(maxBytes * PART_OF_SOUND) })
  })
  try {
    await recorder.prepareToRecordAsync()
    recorder.record()
    // Without access to the microphone, `record` does nothing and throws nothing.
    if (!recorder.isRecording) throw new Error("The recorder did not start.")
    return recorder
  } catch (error) {
    recorder.release()
    await files.remove(soundOf(name).path).catch(() => undefined)
    throw error
  }
}

export const recorder: Recorder = {
  requestAccess: () => requestAccess(getRecordingPermissionsAsync, requestRecordingPermissionsAsync),
  start: recordInTurn(async ({ maxBytes, name, onEnd, onLevel, onMute }) => {
    const opened = await openRecorder(name, maxBytes)
    activateKeepAwakeAsync(STAYS_LIT).catch(() => undefined)
    let unheardMs = 0
    const polling = setInterval(() => {
      const { metering } = opened.getStatus()
      // Some phones also make silence of the noise between two sentences. So only the beginning counts.
      unheardMs = metering === NOTHING ? unheardMs + POLL_MS : Infinity
      if (unheardMs === MUTE_MS) onMute?.()
      onLevel(soundLevel(metering))
    }, POLL_MS)
    const ending = opened.addListener("recordingStatusUpdate", ({ isFinished }) => {
      if (isFinished) onEnd()
    })
    return async () => {
      clearInterval(polling)
      ending.remove()
      deactivateKeepAwake(STAYS_LIT).catch(() => undefined)
      await opened.stop().catch(() => undefined)
      opened.release()
      const sound = soundOf(name)
      const recorded = await files.info(sound.path)
      if (recorded !== null && recorded.size > 0) return sound
      await files.remove(sound.path)
      return null
    }
  }),
  recover: async (name) => {
    const sound = soundOf(name)
    const stream = await files.readBytes(sound.path)
    return stream && { ...sound, durationMs: aacDurationMs(stream) }
  }
}
