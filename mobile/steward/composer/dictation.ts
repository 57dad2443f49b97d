import { bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { transcribeSoon } from "../../capture/notes/captureOnComputer"
import { openMicrophone, type Take } from "../../capture/recording/openMicrophone"
import type { Speech } from "../../capture/recording/speech"
import { appState } from "../../platform/device/appState"
import { holdRestart } from "../../platform/device/unfinishedWork"
import type { RecordedSound } from "../../platform/media/recorder"
import { showAlert } from "../../platform/screen/alerts"
import { haptics } from "../../platform/screen/haptics"
import { files } from "../../platform/storage/files/files"
import { explainRefusal, type RefusalTexts } from "../../theme/overlays/explainRefusal"
import { userFacingErrorText } from "../../theme/text/errorTexts"

export type StewardVoicePhase =
  | { readonly kind: "idle" }
  | { readonly kind: "transcribing" }
  | { readonly kind: "recording"; readonly startedAt: number }

/** A shorter recording counts as an accidental touch. */
const SHORTEST_MS = 650

/** The note on a recording that is left over because the app ended suddenly. */
const NOT_WRITTEN = "没来得及写成文字，结尾可能不全"

export interface DictationPlace {
  readonly environmentId: string
  readonly projectId: string | null
  /** Receives the dictated text, which is never blank. Resolves once the text is on the disk. */
  readonly onText: (text: string) => Promise<void>
}

interface DictationTake extends DictationPlace, Take {
  /** Lets the app restart again for an update, which would cut the lawyer short while she speaks. */
  readonly mayRestart: () => void
  isBeingWritten: boolean
}

const MICROPHONE: RefusalTexts = {
  title: "需要麦克风权限",
  askable: "允许使用麦克风后即可直接语音转文字。",
  refused: "请在系统设置里允许梧岚使用麦克风。"
}

const say = (title: string, message: string) => showAlert(title, message, [{ text: "好" }])

const audioOf = async ({ path }: RecordedSound): Promise<string> =>
  bytesToBase64Url((await files.readBytes(path)) ?? new Uint8Array())

/**
 * Records speech and has the steward's computer write it down, one recording at a time. A cancelled one gives no text.
 */
export const createDictation = (onPhase: (phase: StewardVoicePhase) => void) => {
  let take: DictationTake | null = null

  const end = () => {
    take?.mayRestart()
    take = null
    onPhase({ kind: "idle" })
  }

  const begin = async (own: DictationTake) => {
    const isOver = () => take !== own || own.isBeingWritten
    const { environmentId, projectId } = own
    const about = { environmentId, projectId, projectTitle: null, problem: NOT_WRITTEN }
    const access = await openMicrophone(own, isOver, about, { onLevel: () => undefined, onEnd: finish })
    if (isOver()) return
    if (access === "granted") {
      onPhase({ kind: "recording", startedAt: Date.now() })
      haptics.impact("medium").catch(() => undefined)
      return
    }
    end()
    if (access !== "left") explainRefusal(access, MICROPHONE)
  }

  const writeDown = async (own: DictationTake, speech: Speech) => {
    const { environmentId, onText, projectId } = own
    const isOver = () => take !== own
    const sound = await speech.stop()
    if (sound === null || sound.durationMs < SHORTEST_MS || isOver()) {
      await speech.discard()
      if (!isOver()) say("录音太短", "请说完一句话后再点完成。")
      return
    }
    /** Keeps the recording, so that nobody has to say it all again. */
    const fail = async (title: string, problem: string) => {
      if (isOver()) return speech.discard()
      await speech.keep(sound, { problem })
      if (!isOver()) say(title, `${problem.replace(/。$/, "")}。录音留在「我的」里。`)
    }
    let text: string
    try {
      const audio = await audioOf(sound)
      const { durationMs, mimeType } = sound
      const input = { audio, mimeType, durationMs, ...(projectId !== null && { projectId }) }
      text = (await transcribeSoon(environmentId, input)).text
    } catch (error) {
      return fail("语音转文字失败", userFacingErrorText(error, "电脑没有把这段话写成文字"))
    }
    if (text.trim() === "") return fail("未识别到语音", "没听清说了什么")
    if (isOver()) return speech.discard()
    haptics.outcome("success").catch(() => undefined)
    // If the text can't be saved, the recording is kept for the next start.
    await onText(text.trim())
      .then(speech.discard)
      .catch(() => undefined)
  }

  function finish(): void {
    const own = take
    if (!own?.speech) return
    const { speech } = own
    own.speech = null
    own.isBeingWritten = true
    onPhase({ kind: "transcribing" })
    void writeDown(own, speech)
      .catch((error: unknown) => {
        if (take === own) say("语音转文字失败", userFacingErrorText(error, "请确认电脑已联网并重试"))
      })
      .finally(() => {
        if (take === own) end()
      })
  }

  const cancel = () => {
    const speech = take?.speech
    if (take !== null) end()
    void speech?.discard().catch(() => undefined)
  }

  const leave = () => {
    finish()
    // There is no recording yet: the app was still asking for the microphone.
    if (take?.isBeingWritten === false) cancel()
  }

  return {
    /** Begins a recording, or ends the one that is running. */
    toggle: (place: DictationPlace): void => {
      if (take !== null) return finish()
      const own: DictationTake = {
        ...place,
        speech: null,
        isAsking: true,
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
    /** Ends the recording and has it written down. */
    finish,
    /** Call it when something else covers the screen: nobody would see that the microphone is on. */
    leave,
    /** Call it when the screen opens, and its result when the screen closes, which ends a running recording. */
    watch: (): (() => void) => {
      // In the background, nobody sees that the microphone is on or about to be.
      const unsubscribe = appState.subscribe((state) => {
        if (state === "background" && take?.isAsking !== true) leave()
      })
      return () => {
        unsubscribe()
        leave()
      }
    }
  }
}
