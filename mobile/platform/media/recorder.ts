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
import { RECORDINGS, sweepOffered } from "../storage/files/offeredFiles"
import { recordInTurn } from "./recordingTurns"
import { soundLevel } from "./soundLevel"

/** The file lies in the cache. The caller has to move or remove it. */
export interface RecordedSound {
  readonly path: FilePath
  readonly mimeType: "audio/mp4" | "audio/wav"
}

export interface RecordingRequest {
  /** How loud it is, several times a second: from 0 for silence to 1. */
  readonly onLevel: (level: number) => void
  /** It has ended by itself: the file is full, or the microphone is gone. `stop` still gives what there is. */
  readonly onEnd: () => void
  /** The file becomes no larger. */
  readonly maxBytes?: number | undefined
}

export interface Recording {
  /** Null when nothing was recorded. Asked again, it gives the same answer. */
  readonly stop: () => Promise<RecordedSound | null>
}

/** The microphone, for speech. */
export interface Recorder {
  /** Asks the user if need be. On a phone the system's question counts as leaving the app. */
  readonly requestAccess: () => Promise<Access>
  /** Waits until the recording before has stopped. Rejects when the microphone cannot be used. */
  readonly start: (request: RecordingRequest) => Promise<Recording>
}

/** What recognises speech needs no more. */
const CAPTURE_RECORDING_OPTIONS = {
  extension: ".m4a",
  sampleRate: 16_000,
  numberOfChannels: 1,
  bitRate: 48_000,
  isMeteringEnabled: true,
  android: { outputFormat: "mpeg4", audioEncoder: "aac" }
} as const satisfies Partial<RecordingOptions>

const POLL_MS = 100

/** Keeps the screen on. Nobody touches it while speaking, and once it is dark the system takes the microphone away. */
const STAYS_LIT = "recording"

const openRecorder = async (fileName: string, maxFileSize: number | undefined) => {
  const { android, ...common } = CAPTURE_RECORDING_OPTIONS
  const recorder = new AudioModule.AudioRecorder({
    ...common,
    ...android,
    fileName,
    ...(maxFileSize !== undefined && { maxFileSize })
  })
  try {
    await recorder.prepareToRecordAsync()
    recorder.record()
    // Without access to the microphone, `record` does nothing and throws nothing.
    if (!recorder.isRecording) throw new Error("The recorder did not start.")
    return recorder
  } catch (error) {
    recorder.release()
    throw error
  }
}

export const recorder: Recorder = {
  requestAccess: () => requestAccess(getRecordingPermissionsAsync, requestRecordingPermissionsAsync),
  start: recordInTurn(async ({ maxBytes, onEnd, onLevel }) => {
    const name = `${Date.now()}`
    const opened = await openRecorder(name, maxBytes)
    activateKeepAwakeAsync(STAYS_LIT).catch(() => undefined)
    const polling = setInterval(() => onLevel(soundLevel(opened.getStatus().metering)), POLL_MS)
    const ending = opened.addListener("recordingStatusUpdate", ({ isFinished }) => {
      if (isFinished) onEnd()
    })
    return async () => {
      clearInterval(polling)
      ending.remove()
      deactivateKeepAwake(STAYS_LIT).catch(() => undefined)
      await opened.stop().catch(() => undefined)
      opened.release()
      // What a sudden end of the app has left here.
      void sweepOffered().catch(() => undefined)
      const path: FilePath = `${RECORDINGS}/${name}${CAPTURE_RECORDING_OPTIONS.extension}`
      const recorded = await files.info(path)
      return recorded === null || recorded.size === 0 ? null : { path, mimeType: "audio/mp4" }
    }
  })
}
