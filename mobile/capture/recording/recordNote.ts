import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { CaptureContext } from "../../frame/capture/captureContext"
import {
  getCaptureState,
  IDLE,
  setCaptureLevel,
  setCapturePhase,
  showCaptureNews,
  showCaptureNotice
} from "../../frame/capture/captureState"
import { pickCaptureTarget } from "../../frame/capture/captureTargets"
import { captureTargetsAtom } from "../../frame/capture/captureTargetsAtom"
import { getCaseInView } from "../../frame/navigation/selectedCase"
import { appState } from "../../platform/device/appState"
import { explainRefusal, type RefusalTexts } from "../../theme/overlays/explainRefusal"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { capturedNotice } from "../notes/captureNotices"
import { SHORTEST_NOTE_MS } from "../notes/queuedNote"
import { storeLeftNotes } from "../notes/queuedNotes"
import { openMicrophone, type Take } from "./openMicrophone"
import type { Speech } from "./speech"

const MICROPHONE: RefusalTexts = {
  title: "需要麦克风权限",
  askable: "允许使用麦克风后即可说着记一笔。",
  refused: "没有麦克风权限，到系统设置里给梧岚打开。"
}

const TOO_SHORT = "太短了，这条没记下"

interface NoteTake extends Take {
  readonly context: CaptureContext
}

/** The note that is being spoken, or is about to be. */
let take: NoteTake | null = null

/** Notes that have ended and are not on the disk yet. */
const keeping = new Set<Promise<void>>()

const end = () => {
  take = null
  setCapturePhase(IDLE)
  setCaptureLevel(0)
}

/** If the microphone cannot be opened, a notice says why, and no note is left behind. */
export const startNote = async (context: CaptureContext): Promise<void> => {
  if (getCaptureState().phase.kind !== "idle") return
  const own: NoteTake = { context, isAsking: true, speech: null }
  const isOver = () => take !== own
  take = own
  setCapturePhase({ kind: "starting", context })
  try {
    const about = { ...context, problem: null }
    const access = await openMicrophone(own, isOver, about, { onLevel: setCaptureLevel, onEnd: stopNote })
    if (isOver()) return
    if (access === "granted") return setCapturePhase({ kind: "recording", context, startedAt: Date.now() })
    end()
    if (access === "left") showCaptureNotice(TOO_SHORT, "error")
    else explainRefusal(access, MICROPHONE)
  } catch (error) {
    if (isOver()) return
    end()
    showCaptureNotice(userFacingErrorText(error, "录音没开起来，稍后再试"), "error")
  }
}

const keep = async ({ environmentId, projectId, projectTitle }: CaptureContext, speech: Speech) => {
  const sound = await speech.stop()
  if (sound === null || sound.durationMs < SHORTEST_NOTE_MS) {
    showCaptureNotice(TOO_SHORT, "error")
    return speech.discard()
  }
  const targets = appAtomRegistry.get(captureTargetsAtom)
  const online = pickCaptureTarget(targets, environmentId, { voice: true, connected: true }) !== null
  const inCase = projectId !== null
  const isStored = await speech.keep(sound, { quiet: online && inCase })
  const opened = getCaseInView()
  const isOpen = opened?.environmentId === environmentId && opened?.projectId === projectId
  if (isStored || online)
    showCaptureNotice(capturedNotice({ online, inCase, elsewhere: isOpen ? null : projectTitle }))
  else showCaptureNotice("存储空间不足，这条还没存好。请腾出一些空间，存好前不要关闭梧岚", "error")
}

/** The screen shows the end at once. The recording is saved after that. */
export const stopNote = (): void => {
  const ended = take
  if (ended === null) return
  end()
  if (ended.speech === null) {
    showCaptureNotice(TOO_SHORT, "error")
    return
  }
  const kept: Promise<void> = keep(ended.context, ended.speech)
    .catch(() => showCaptureNotice("录音没存下来，再记一次", "error"))
    .finally(() => keeping.delete(kept))
  keeping.add(kept)
}

/** For signing out: resolves once the note is on the disk. */
export const stopAndKeepNote = async (): Promise<void> => {
  stopNote()
  await Promise.all(keeping)
}

/**
 * Tells the lawyer when she returns that the recording stopped while she was in another app. She may have kept on speaking there.
 */
const tellOnReturn = () => {
  const unsubscribe = appState.subscribe((state) => {
    if (state !== "active") return
    unsubscribe()
    // The lawyer may be back before the note is saved. The notice about saving must not replace this one.
    void Promise.all(keeping).then(() => showCaptureNews("离开时录音停了，没说完请再记一条", "error"))
  })
}

/**
 * Called when the lawyer leaves the app. Where only the system asks whether the app may use the microphone, the note goes on.
 * Rejects while something that was spoken is not on the disk.
 */
export const keepNotesOnLeaving = async (): Promise<void> => {
  if (take?.speech) tellOnReturn()
  if (take?.isAsking !== true) await stopAndKeepNote()
  await storeLeftNotes()
}
