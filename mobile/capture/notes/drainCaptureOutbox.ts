import type { MethodInput, RequestSuccess } from "@quarnix/client-runtime/rpc/environmentRpc"
import { isLostConnection, isUnanswered } from "@quarnix/client-runtime/rpc/environmentRpc"
import type { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { compareText } from "@quarnix/shared/compareText"
import type { CaptureTarget } from "../../frame/capture/captureTargets"
import { captureErrorInfo, captureFailureAction } from "./captureFailure"
import { CUT_OFF_REMARK, filedNotice, isBlankTranscript } from "./captureNotices"
import { noteTarget, withRefusal } from "./noteTarget"
import { COMPUTER_REMOVED, type QueuedCaptureNote } from "./queuedNote"

type Transcribe = typeof WS_METHODS.veskoraVoiceTranscribe
type FileNote = typeof WS_METHODS.veskoraCaptureNote

export interface DrainOperations {
  /** The recording, in base64url. */
  readonly readAudio: (note: QueuedCaptureNote) => Promise<string>
  readonly transcribe: (
    environmentId: string,
    input: MethodInput<Transcribe>
  ) => Promise<Pick<RequestSuccess<Transcribe>, "text">>
  readonly file: (environmentId: string, input: MethodInput<FileNote>) => Promise<RequestSuccess<FileNote>>
  /** Rejects if the lawyer has deleted the note meanwhile. Then nothing more is done with it. */
  readonly save: (note: QueuedCaptureNote) => Promise<void>
  readonly remove: (note: QueuedCaptureNote) => Promise<void>
  readonly notify: (text: string, tone: "ok" | "error") => void
}

/** What became of one step: the note as it is now, or null once it has left the queue. */
type Step = Promise<QueuedCaptureNote | null>

const fileNotes = (operations: DrainOperations, environmentId: string) => {
  const { file, notify, readAudio, remove, save, transcribe } = operations

  /** Keeps a note that a computer has refused, until the lawyer deletes it or tries again. */
  const leaveToLawyer = async (note: QueuedCaptureNote, notice: string) => {
    const problem = notice.replace(/[。.！!]+$/, "")
    await save({ ...note, problem })
    // A notice has two lines. Of a long problem, "我的" shows the rest.
    notify(`随记留在「我的」里：${problem}`, "error")
    return null
  }

  /** Notes why a step failed. */
  const afterFailure = async (note: QueuedCaptureNote, error: unknown): Step => {
    const action = captureFailureAction(captureErrorInfo(error))
    if (action.kind === "ask") return leaveToLawyer(note, action.notice)
    // Shown only once, and not in every pass.
    const { notice } = action
    const isNews = notice !== null && notice !== note.lastNotice
    const waiting = isNews ? { ...note, lastNotice: notice } : note
    await save(waiting)
    if (isNews) notify(notice, "error")
    return waiting
  }

  const writeDown = async (note: QueuedCaptureNote): Step => {
    const { durationMs, mimeType, projectId } = note
    let text: string
    try {
      const audio = await readAudio(note)
      const input = { audio, mimeType, durationMs, ...(projectId !== null && { projectId }) }
      text = (await transcribe(environmentId, input)).text.trim()
    } catch (error) {
      const isRefused = !isLostConnection(error)
      return afterFailure(isRefused ? withRefusal(note, environmentId, Date.now()) : note, error)
    }
    if (isBlankTranscript(text)) return leaveToLawyer(note, "没听清说了什么")
    const written = {
      ...note,
      text: note.isCutOff ? `${text}\n${CUT_OFF_REMARK}` : text,
      lastNotice: null
    }
    await save(written)
    return written
  }

  const fileWritten = async (note: QueuedCaptureNote): Step => {
    const { durationMs, id: commandId, projectId, recordedAt, text } = note
    // From now on this computer may have the note, even if its answer is lost or the app ends. Another one would file it a
    // second time.
    const sent = { ...note, environmentId }
    if (note.environmentId === null) await save(sent).catch(() => undefined)
    try {
      const result = await file(environmentId, {
        commandId,
        text: text ?? "",
        projectId,
        recordedAt,
        durationMs
      })
      await remove(note)
      if (!note.quiet) notify(filedNotice(result, note.isCutOff), "ok")
      return null
    } catch (error) {
      return afterFailure(isUnanswered(error) ? sent : note, error)
    }
  }

  return async (note: QueuedCaptureNote): Step => {
    const written = note.text === null ? await writeDown(note) : note
    return written === null || written.text === null ? written : fileWritten(written)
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
  const targetOf = (note: QueuedCaptureNote) => noteTarget(targets, note, Date.now())
  const isBack = ({ environmentId, problem }: QueuedCaptureNote) =>
    problem === COMPUTER_REMOVED && targets.some((target) => target.environmentId === environmentId)
  const sorted = notes
    .map((note) => (isBack(note) ? { ...note, problem: null } : note))
    .filter(({ problem }) => problem === null)
    .toSorted(byAge)
  await Promise.all(
    targets.map(async (target) => {
      const fileNote = fileNotes(operations, target.environmentId)
      for (const note of sorted.filter((each) => targetOf(each) === target)) {
        // If the phone cannot store the result, the next pass tries again.
        const left = await fileNote(note).catch(() => null)
        const next = left?.text === null ? targetOf(left) : null
        // Another computer may write down what this one could not.
        if (next !== null && next !== target) await drainCaptureOutbox([left!], targets, operations)
      }
    })
  )
}
