import type { Access } from "../../platform/device/access"
import { appState } from "../../platform/device/appState"
import { recorder, type RecordingRequest } from "../../platform/media/recorder"
import { recordSpeech, type Speech } from "./speech"

/** How long the app may take to be in front again after the system's question for the microphone. */
const RETURN_MS = 2000

const isHere = () => appState.current() !== "background"

/** Whether the app is in front again after the system's question. */
const isBack = async (): Promise<boolean> => {
  if (isHere()) return true
  const answeredAt = Date.now()
  return new Promise((resolve) => {
    const decide = () => {
      clearTimeout(timer)
      unsubscribe()
      // A phone lets no timer run in the background, so a lawyer who has left the app may be back only an hour later.
      resolve(isHere() && Date.now() - answeredAt < RETURN_MS)
    }
    const timer = setTimeout(decide, RETURN_MS)
    const unsubscribe = appState.subscribe(decide)
  })
}

/** What the lawyer speaks, from her press on the microphone. */
export interface Take {
  /** True while the system's dialog asks for access to the microphone. */
  isAsking: boolean
  /** The recording. Null until the microphone is open. */
  speech: Speech | null
}

/**
 * Opens the microphone. "granted": it is open, unless the lawyer has ended the take meanwhile. "left": it stays closed, because she
 * has left the app.
 */
export const openMicrophone = async (
  take: Take,
  isOver: () => boolean,
  about: Parameters<typeof recordSpeech>[0],
  { onEnd, onLevel }: Pick<RecordingRequest, "onEnd" | "onLevel">
): Promise<Access | "left"> => {
  const access = await recorder.requestAccess()
  if (access !== "granted" || isOver()) return access
  if (!(await isBack())) return "left"
  if (isOver()) return access
  take.isAsking = false
  const speech = await recordSpeech(about, {
    onLevel: (level) => void (isOver() || onLevel(level)),
    onEnd: () => void (isOver() || onEnd())
  })
  if (isOver()) await speech.discard()
  else take.speech = speech
  return access
}
