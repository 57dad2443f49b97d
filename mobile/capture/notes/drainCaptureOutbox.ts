import type { MethodInput, RequestSuccess } from "@quarnix/client-runtime/rpc/environmentRpc"
import type { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { compareText } from "@quarnix/shared/compareText"
import { type CaptureTarget, pickCaptureTarget } from "../targets/captureTargets"
import { captureErrorInfo, captureFailureAction } from "./captureFailure"
import { filedNotice, isBlankTranscript } from "./captureNotices"
import type { QueuedCaptureNote } from "./queuedNote"

type Transcribe = typeof WS_METHODS.veskoraVoiceTranscribe
type FileNote = typeof WS_METHODS.veskoraCaptureNote

export interface DrainOperations {
  /** In base64url. */
  readonly readAudio: (note: QueuedCaptureNote) => Promise<string>
  readonly transcribe: (
    environmentId: string,
    input: MethodInput<Transcribe>
  ) => Promise<Pick<RequestSuccess<Transcribe>, "text">>
  readonly file: (environmentId: string, input: MethodInput<FileNote>) => Promise<RequestSuccess<FileNote>>
  readonly save: (note: QueuedCaptureNote) => Promise<void>
  readonly remove: (note: QueuedCaptureNote) => Promise<void>
  readonly notify: (text: string, tone: "ok" | "error") => void
}

/** What became of one step: the note as it is now, or null when there is nothing more to do for it in this pass. */
type Step = Promise<QueuedCaptureNote | null>

const fileNotes = (operations: DrainOperations, environmentId: string) => {
  const { file, notify, readAudio, remove, save, transcribe } = operations

  const drop = async (note: QueuedCaptureNote, notice: string) => {
    await remove(note)
    notify(notice, "error")
    return null
  }

  /** The note without its case, if that is what was wrong with it. */
  const afterFailure = async (note: QueuedCaptureNote, error: unknown): Step => {
    const action = captureFailureAction(captureErrorInfo(error))
    if (action.kind === "drop") return drop(note, action.notice)
    if (action.kind === "resend-without-case") {
      const without = { ...note, projectId: null, projectTitle: null, quiet: false }
      await save(without)
      return without
    }
    // Said once, and not with every pass.
    if (action.notice !== null && action.notice !== note.lastNotice) {
      await save({ ...note, lastNotice: action.notice })
      notify(action.notice, "error")
    }
    return null
  }

  const writeDown = async (note: QueuedCaptureNote): Step => {
    const { durationMs, mimeType, projectId } = note
    try {
      const audio = await readAudio(note)
      const input = { audio, mimeType, durationMs, ...(projectId !== null && { projectId }) }
      const text = (await transcribe(environmentId, input)).text.trim()
      if (isBlankTranscript(text)) return await drop(note, "没听清，这条没记下")
      const written = { ...note, text, lastNotice: null }
      await save(written)
      return written
    } catch (error) {
      return afterFailure(note, error)
    }
  }

  const fileWritten = async (note: QueuedCaptureNote): Step => {
    const { durationMs, id: commandId, projectId, recordedAt, text } = note
    try {
      const result = await file(environmentId, {
        commandId,
        text: text ?? "",
        projectId,
        recordedAt,
        durationMs
      })
      await remove(note)
      if (!note.quiet) notify(filedNotice(result), "ok")
      return null
    } catch (error) {
      return afterFailure(note, error)
    }
  }

  return async (note: QueuedCaptureNote): Promise<void> => {
    const written = note.text === null ? await writeDown(note) : note
    if (written === null || written.text === null) return
    const withoutCase = await fileWritten(written)
    if (withoutCase !== null) await fileWritten(withoutCase)
  }
}

const byAge = (a: QueuedCaptureNote, b: QueuedCaptureNote) =>
  compareText(a.recordedAt, b.recordedAt) || compareText(a.id, b.id)

/**
 * Has each note filed that a computer can take right now, on each computer the oldest first. One that cannot be filed
 * holds up no other, and waits for the next pass.
 */
export const drainCaptureOutbox = async (
  notes: ReadonlyArray<QueuedCaptureNote>,
  targets: ReadonlyArray<CaptureTarget>,
  operations: DrainOperations
): Promise<void> => {
  const targetOf = ({ environmentId, text }: QueuedCaptureNote) =>
    pickCaptureTarget(targets, environmentId, { connected: true, notes: true, voice: text === null })
  const sorted = notes.toSorted(byAge)
  await Promise.all(
    targets.map(async (target) => {
      const fileNote = fileNotes(operations, target.environmentId)
      for (const note of sorted.filter((each) => targetOf(each) === target)) {
        // What the disk refuses is tried again as well.
        await fileNote(note).catch(() => undefined)
      }
    })
  )
}
