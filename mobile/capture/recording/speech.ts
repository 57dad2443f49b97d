import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { getAccountUserId } from "../../account/accountSession"
import type { CaptureContext } from "../../frame/capture/captureContext"
import { recordingLimits } from "../../frame/capture/captureTargets"
import { captureTargetsAtom } from "../../frame/capture/captureTargetsAtom"
import { uuidv4 } from "../../persistence/identifiers"
import { type MeasuredSound, recorder, type RecordingRequest } from "../../platform/media/recorder"
import { showAlert } from "../../platform/screen/alerts"
import { haptics } from "../../platform/screen/haptics"
import { files } from "../../platform/storage/files/files"
import { showTopToast } from "../../theme/overlays/topToast"
import { localDateTimeKey } from "../../theme/time/clockTime"
import type { QueuedCaptureNote } from "../notes/queuedNote"
import { beginNote, enqueueRecording, forgetBegunNote } from "../notes/queuedNotes"

/** What is being spoken. Until it is kept or discarded, the next start of the app makes a note of it. */
export interface Speech {
  /** Ends the recording. Resolves to null if nothing was recorded. */
  readonly stop: () => Promise<MeasuredSound | null>
  /** Queues the recording as a note, and resolves to whether it is on the disk. */
  readonly keep: (sound: MeasuredSound, about?: Partial<QueuedCaptureNote>) => Promise<boolean>
  readonly discard: () => Promise<void>
}

/**
 * Begins a recording for the account that is signed in now. `onEnd` is also called when the recording reaches the length that
 * computers accept, and the lawyer is told, because she may still be speaking.
 * If `problem` is set and the app ends suddenly, the recording is shown to the lawyer, and sent nowhere.
 */
export const recordSpeech = async (
  about: CaptureContext & Pick<QueuedCaptureNote, "problem">,
  { onEnd, onLevel }: Pick<RecordingRequest, "onEnd" | "onLevel">
): Promise<Speech> => {
  const { maxBytes, maxDurationMs } = recordingLimits(
    appAtomRegistry.get(captureTargetsAtom),
    about.environmentId
  )
  const note: QueuedCaptureNote = {
    ...about,
    id: uuidv4(),
    accountId: getAccountUserId(),
    recordedAt: localDateTimeKey(new Date()),
    durationMs: maxDurationMs,
    mimeType: "audio/aac",
    isCutOff: false,
    text: null,
    quiet: false,
    lastNotice: null,
    refusals: {}
  }
  const endByItself = () => {
    haptics.outcome("warning").catch(() => undefined)
    showAlert(
      "录音自动停了",
      "一次能录的时间已满，或者话筒被占用了。停下之前说的都在，之后说的没有录上，请接着录。"
    )
    onEnd()
  }
  const tellThatNothingIsHeard = () => {
    haptics.outcome("warning").catch(() => undefined)
    showTopToast("话筒没有声音，可能正在通话，或者被别的应用占用了", 6000)
  }
  await beginNote(note)
  const recording = await recorder
    .start({ name: note.id, maxBytes, onEnd: endByItself, onLevel, onMute: tellThatNothingIsHeard })
    .catch(async (error: unknown) => {
      await forgetBegunNote(note)
      throw error
    })
  const timer = setTimeout(endByItself, maxDurationMs)
  // Not by `Date.now`, because the phone's clock may be corrected while the lawyer speaks.
  const began = performance.now()
  return {
    stop: async () => {
      clearTimeout(timer)
      const durationMs = Math.min(Math.round(performance.now() - began), maxDurationMs)
      const sound = await recording.stop()
      return sound && { ...sound, durationMs }
    },
    keep: (sound, more) => {
      const { durationMs, mimeType } = sound
      return enqueueRecording({ ...note, durationMs, mimeType, problem: null, ...more }, sound)
    },
    discard: async () => {
      clearTimeout(timer)
      const sound = await recording.stop()
      if (sound !== null) await files.remove(sound.path)
      await forgetBegunNote(note)
    }
  }
}
