import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { transcribeOnComputer } from "../../capture/notes/captureOnComputer"
import { keepUnwritten } from "../../capture/notes/keepUnwritten"
import { recordingLimits } from "../../capture/targets/captureTargets"
import { captureTargetsAtom } from "../../capture/targets/captureTargetsAtom"
import { appState } from "../../platform/device/appState"
import { holdRestart } from "../../platform/device/unfinishedWork"
import { type RecordedSound, type Recording, recorder } from "../../platform/media/recorder"
import { showAlert } from "../../platform/screen/alerts"
import { haptics } from "../../platform/screen/haptics"
import { files } from "../../platform/storage/files/files"
import { explainRefusal, type RefusalTexts } from "../../theme/overlays/explainRefusal"
import { userFacingErrorText } from "../../theme/text/errorTexts"

export type DictationPhase =
  | { readonly kind: "idle" }
  | { readonly kind: "transcribing" }
  | { readonly kind: "recording"; readonly startedAt: number }

/** Less is a touch by mistake. */
const SHORTEST_MS = 650

export interface DictationPlace {
  readonly environmentId: string
  readonly projectId: string | null
  /** Gets what was spoken, never blank. */
  readonly onText: (text: string) => void
}

interface Take extends DictationPlace {
  /** What was spoken is on no disk until it has been written down. */
  readonly mayRestart: () => void
  isBeingWritten: boolean
  spoken: { readonly recording: Recording; readonly began: number; readonly maxDurationMs: number } | null
  timer?: ReturnType<typeof setTimeout>
}

const MICROPHONE: RefusalTexts = {
  title: "需要麦克风权限",
  askable: "允许使用麦克风后即可直接语音转文字。",
  refused: "请在系统设置里允许梧岚使用麦克风。"
}

const say = (title: string, message: string) => showAlert(title, message, [{ text: "好" }])

const discard = async (recording: Recording) => {
  const sound = await recording.stop()
  if (sound !== null) await files.remove(sound.path)
}

const audioOf = async ({ path }: RecordedSound): Promise<string> =>
  bytesToBase64Url((await files.readBytes(path)) ?? new Uint8Array())

/**
 * Records speech and has the steward's computer write it down, one recording at a time. A cancelled one gives no text.
 */
export const createDictation = (onPhase: (phase: DictationPhase) => void) => {
  let take: Take | null = null

  const end = () => {
    clearTimeout(take?.timer)
    take?.mayRestart()
    take = null
    onPhase({ kind: "idle" })
  }

  const begin = async (own: Take) => {
    const isOver = () => take !== own
    const access = await recorder.requestAccess()
    if (isOver()) return
    if (access !== "granted") {
      end()
      return explainRefusal(access, MICROPHONE)
    }
    const { maxBytes, maxDurationMs } = recordingLimits(
      appAtomRegistry.get(captureTargetsAtom),
      own.environmentId
    )
    const recording = await recorder.start({
      maxBytes,
      onLevel: () => undefined,
      onEnd: () => {
        if (!isOver()) finish()
      }
    })
    if (isOver()) return discard(recording)
    // By the clock that nobody sets while the lawyer speaks.
    own.spoken = { recording, began: performance.now(), maxDurationMs }
    own.timer = setTimeout(finish, maxDurationMs)
    onPhase({ kind: "recording", startedAt: Date.now() })
    haptics.impact("medium").catch(() => undefined)
  }

  const writeDown = async (own: Take, spoken: NonNullable<Take["spoken"]>) => {
    const { environmentId, onText, projectId } = own
    const durationMs = Math.min(Math.round(performance.now() - spoken.began), spoken.maxDurationMs)
    const isOver = () => take !== own
    const sound = await spoken.recording.stop()
    if (sound === null || durationMs < SHORTEST_MS || isOver()) {
      if (sound !== null) await files.remove(sound.path)
      if (!isOver()) say("录音太短", "请说完一句话后再点完成。")
      return
    }
    /** Nobody has to say it all again. */
    const fail = async (title: string, problem: string) => {
      if (isOver()) return files.remove(sound.path)
      await keepUnwritten(sound, { environmentId, projectId, projectTitle: null, durationMs, problem })
      if (!isOver()) say(title, `${problem.replace(/。$/, "")}。录音留在「我的」里。`)
    }
    let text: string
    try {
      const audio = await audioOf(sound)
      const input = { audio, mimeType: sound.mimeType, durationMs, ...(projectId !== null && { projectId }) }
      text = (await transcribeOnComputer(environmentId, input)).text
    } catch (error) {
      return fail("语音转文字失败", userFacingErrorText(error, "电脑没有把这段话写成文字"))
    }
    if (text.trim() === "") return fail("未识别到语音", "没听清说了什么")
    await files.remove(sound.path).catch(() => undefined)
    if (isOver()) return
    onText(text.trim())
    haptics.outcome("success").catch(() => undefined)
  }

  function finish(): void {
    const own = take
    if (!own?.spoken) return
    const { spoken } = own
    own.spoken = null
    own.isBeingWritten = true
    clearTimeout(own.timer)
    onPhase({ kind: "transcribing" })
    void writeDown(own, spoken)
      .catch((error: unknown) => {
        if (take === own) say("语音转文字失败", userFacingErrorText(error, "请确认电脑已联网并重试"))
      })
      .finally(() => {
        if (take === own) end()
      })
  }

  const cancel = () => {
    const spoken = take?.spoken
    if (take !== null) end()
    if (spoken) void discard(spoken.recording).catch(() => undefined)
  }

  return {
    /** Begins a recording, or ends the one that is running. */
    toggle: (place: DictationPlace): void => {
      if (take !== null) return finish()
      const own: Take = {
        ...place,
        spoken: null,
        isBeingWritten: false,
        mayRestart: holdRestart("正在听写的话")
      }
      take = own
      void begin(own).catch((error: unknown) => {
        if (take !== own) return
        end()
        say("无法开始录音", userFacingErrorText(error, "请稍后再试"))
      })
    },
    cancel,
    /** What was spoken until now is written down. */
    finish,
    /** To be called while the screen is shown. The result has what was spoken until then written down. */
    watch: (): (() => void) => {
      // Phones do not let an app record in the background.
      const unsubscribe = appState.subscribe((state) => {
        if (state === "background") finish()
      })
      return () => {
        unsubscribe()
        finish()
        // Nothing was heard yet.
        if (take?.isBeingWritten === false) cancel()
      }
    }
  }
}
