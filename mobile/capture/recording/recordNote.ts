import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { getAccountUserId } from "../../account/accountSession"
import { uuidv4 } from "../../persistence/identifiers"
import { appState } from "../../platform/device/appState"
import { type Recording, recorder } from "../../platform/media/recorder"
import { files } from "../../platform/storage/files/files"
import { explainRefusal, type RefusalTexts } from "../../theme/overlays/explainRefusal"
import { localDateTimeKey } from "../../theme/time/clockTime"
import type { CaptureContext } from "../captureContext"
import { getCaptureState, IDLE, setCaptureLevel, setCapturePhase, showCaptureNotice } from "../captureState"
import { capturedNotice } from "../notes/captureNotices"
import { enqueueRecording, storeLeftNotes } from "../notes/queuedNotes"
import { pickCaptureTarget, recordingLimits } from "../targets/captureTargets"
import { captureTargetsAtom } from "../targets/captureTargetsAtom"

/** A shorter recording is taken for a touch by mistake. */
const CAPTURE_MIN_DURATION_MS = 800

/** How long the app may take to be in front again after the system's question for the microphone. */
const RETURN_MS = 2000

const MICROPHONE: RefusalTexts = {
  title: "需要麦克风权限",
  askable: "允许使用麦克风后即可说着记一笔。",
  refused: "没有麦克风权限，到系统设置里给梧岚打开。"
}

const TOO_SHORT = "太短了，这条没记下"

interface Take {
  readonly context: CaptureContext
  /** The account that began the note. Another one may be signed in when it ends. */
  readonly accountId: string | null
  /** The system's question for the microphone lies over the app. */
  isAsking: boolean
  /** Null until the microphone is open. */
  spoken: {
    readonly recording: Recording
    readonly startedAt: number
    /** By the clock that nobody sets: the other one may be put right while the lawyer speaks. */
    readonly began: number
    readonly maxDurationMs: number
    readonly timer: ReturnType<typeof setTimeout>
  } | null
}

/** The note that is being spoken, or is about to be. */
let take: Take | null = null

/** Notes that have ended and are not on the disk yet. */
const keeping = new Set<Promise<void>>()

const targets = () => appAtomRegistry.get(captureTargetsAtom)

const end = () => {
  take = null
  setCapturePhase(IDLE)
  setCaptureLevel(0)
}

const isHere = () => appState.current() !== "background"

/** Whether the app is in front again after the system's question. */
const isBack = async (): Promise<boolean> => {
  if (isHere()) return true
  return new Promise((resolve) => {
    const decide = () => {
      clearTimeout(timer)
      unsubscribe()
      resolve(isHere())
    }
    const timer = setTimeout(decide, RETURN_MS)
    const unsubscribe = appState.subscribe(decide)
  })
}

const discard = async (recording: Recording) => {
  const sound = await recording.stop()
  if (sound !== null) await files.remove(sound.path)
}

const fail = (notice: string) => () => showCaptureNotice(notice, "error")

/** Answers with what tells the lawyer why there is no recording, if there is none though she wanted it. */
const begin = async (own: Take): Promise<(() => void) | null> => {
  const isOver = () => take !== own
  const access = await recorder.requestAccess()
  if (isOver()) return null
  if (access !== "granted") return () => explainRefusal(access, MICROPHONE)
  if (!(await isBack())) return isOver() ? null : fail(TOO_SHORT)
  own.isAsking = false
  if (isOver()) return null
  const { maxBytes, maxDurationMs } = recordingLimits(targets(), own.context.environmentId)
  const recording = await recorder.start({
    maxBytes,
    onLevel: (level) => {
      if (!isOver()) setCaptureLevel(level)
    },
    onEnd: () => {
      if (!isOver()) stopNote()
    }
  })
  if (isOver()) {
    await discard(recording)
    return null
  }
  const startedAt = Date.now()
  const timer = setTimeout(stopNote, maxDurationMs)
  own.spoken = { recording, startedAt, began: performance.now(), maxDurationMs, timer }
  setCapturePhase({ kind: "recording", context: own.context, startedAt })
  return null
}

/** If the microphone cannot be opened, a notice says why, and no note is left behind. */
export const startNote = async (context: CaptureContext): Promise<void> => {
  if (getCaptureState().phase.kind !== "idle") return
  const own: Take = { context, accountId: getAccountUserId(), isAsking: true, spoken: null }
  take = own
  setCapturePhase({ kind: "starting", context })
  const tell = await begin(own).catch(() => (take === own ? fail("录音没开起来，稍后再试") : null))
  if (tell === null) return
  end()
  tell()
}

const keep = async ({ accountId, context }: Take, spoken: NonNullable<Take["spoken"]>) => {
  const durationMs = Math.min(Math.round(performance.now() - spoken.began), spoken.maxDurationMs)
  if (durationMs < CAPTURE_MIN_DURATION_MS) {
    showCaptureNotice(TOO_SHORT, "error")
    return discard(spoken.recording)
  }
  const sound = await spoken.recording.stop()
  if (sound === null) return showCaptureNotice(TOO_SHORT, "error")
  const online =
    pickCaptureTarget(targets(), context.environmentId, { voice: true, connected: true }) !== null
  const inCase = context.projectId !== null
  const isStored = await enqueueRecording(
    {
      ...context,
      id: uuidv4(),
      durationMs,
      recordedAt: localDateTimeKey(new Date(spoken.startedAt)),
      text: null,
      quiet: online && inCase,
      lastNotice: null,
      problem: null,
      accountId,
      mimeType: sound.mimeType,
      refusals: {}
    },
    sound
  )
  if (isStored || online) showCaptureNotice(capturedNotice({ online, inCase }))
  else showCaptureNotice("存储空间不足，这条还没存好。请腾出一些空间，存好前不要关闭梧岚", "error")
}

/** The screen shows the end at once. The recording is saved after that. */
export const stopNote = (): void => {
  const ended = take
  if (ended === null) return
  end()
  if (ended.spoken === null) {
    showCaptureNotice(TOO_SHORT, "error")
    return
  }
  clearTimeout(ended.spoken.timer)
  const kept: Promise<void> = keep(ended, ended.spoken)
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
 * For whoever leaves the app. That may only be for the system's question for the microphone, and the note goes on.
 * Rejects while something that was spoken is not on the disk.
 */
export const keepNotesOnLeaving = async (): Promise<void> => {
  if (take?.isAsking !== true) await stopAndKeepNote()
  await storeLeftNotes()
}
