import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { type CaptureContext, NO_CASE_CONTEXT } from "../../frame/capture/captureContext"
import type { RecordedSound } from "../../platform/media/recorder"

/** A shorter recording is taken for a touch by mistake. */
export const SHORTEST_NOTE_MS = 800

/** The problem of a note for a case whose computer was removed. The note is sent by itself once that computer is paired again. */
export const COMPUTER_REMOVED = "这个案件的电脑已移除，重试会由别的电脑归案"

/**
 * The problem of a note whose case was deleted on its computer. Without a case, the computer would go by the names in the
 * note, and could file it with another client.
 */
export const CASE_GONE = "电脑上已没有这个案件，重试会由律师助理归案"

/** A voice note that no computer has filed yet. */
export interface QueuedCaptureNote extends CaptureContext {
  /** Never changes: by it, the computer recognizes a note that it has filed already. */
  readonly id: string
  readonly durationMs: number
  /** When the recording began, in local time: YYYY-MM-DDTHH:MM. */
  readonly recordedAt: string
  /** The transcript. Null until a computer has written it. */
  readonly text: string | null
  /** True if the lawyer was told at once where the note goes. She gets no further notice when it is filed. */
  readonly quiet: boolean
  /** The last notice of why it could not be filed. It is not repeated, and stands in "我的" until the note is filed. */
  readonly lastNotice: string | null
  /** Why it waits for the lawyer, who has it tried again or deletes it. Null while it is tried by itself. */
  readonly problem: string | null
  /** The account of the lawyer. Null for a note of an older version, which belongs to whoever is signed in. */
  readonly accountId: string | null
  /** "audio/mp4" for a note of an older version. */
  readonly mimeType: RecordedSound["mimeType"] | "audio/mp4"
  /** True if the app ended during the recording or right after it, so that the last words may be missing. */
  readonly isCutOff: boolean
  /** For each computer that could not write it down: how often that was, and when last. */
  readonly refusals: Refusals
}

/**
 * The note once its computer is removed. A note of a case waits until that computer is there again, or for the lawyer: what
 * was said for one client, another computer might file with the next.
 */
export const withoutComputer = (note: QueuedCaptureNote): QueuedCaptureNote =>
  note.projectId === null ? { ...note, environmentId: null } : { ...note, problem: COMPUTER_REMOVED }

/**
 * The note as it is sent again once the lawyer has asked for that. Until a computer has tried, "我的" says that it waits, and then
 * she is told where it was filed. If its computer or its case is gone, the note is sent without a case.
 */
export const noteTriedAgain = (note: QueuedCaptureNote, isItsComputerHere: boolean): QueuedCaptureNote => {
  const again = { ...note, problem: null, lastNotice: "等电脑再试一次", quiet: false, refusals: {} }
  if (!isItsComputerHere) return { ...again, ...NO_CASE_CONTEXT }
  return note.problem === CASE_GONE ? { ...again, projectId: null, projectTitle: null } : again
}

const MimeType = Schema.Literals(["audio/aac", "audio/mp4", "audio/wav"])

const Refusals = Schema.Record(Schema.String, Schema.Struct({ times: Schema.Finite, at: Schema.Finite }))
type Refusals = typeof Refusals.Type

const Stored = Schema.fromJsonString(
  Schema.StructWithRest(
    Schema.Struct({
      id: Schema.NonEmptyString,
      recordedAt: Schema.NonEmptyString,
      durationMs: Schema.Finite
    }),
    [Schema.Record(Schema.String, Schema.Unknown)]
  )
)

const textOrNull = (value: unknown): string | null => (typeof value === "string" ? value : null)

/** The note in a file. Null if the file holds something else. */
export const readQueuedNote = (text: string): QueuedCaptureNote | null => {
  const stored = Option.getOrNull(Schema.decodeUnknownOption(Stored)(text))
  return (
    stored && {
      id: stored.id,
      environmentId: textOrNull(stored["environmentId"]),
      projectId: textOrNull(stored["projectId"]),
      projectTitle: textOrNull(stored["projectTitle"]),
      durationMs: stored.durationMs,
      recordedAt: stored.recordedAt,
      text: textOrNull(stored["text"]),
      quiet: stored["quiet"] === true,
      lastNotice: textOrNull(stored["lastNotice"]),
      problem: textOrNull(stored["problem"]),
      accountId: textOrNull(stored["accountId"]),
      mimeType: Option.getOrElse(Schema.decodeUnknownOption(MimeType)(stored["mimeType"]), () => "audio/mp4"),
      isCutOff: stored["isCutOff"] === true,
      refusals: Option.getOrElse(Schema.decodeUnknownOption(Refusals)(stored["refusals"]), () => ({}))
    }
  )
}
