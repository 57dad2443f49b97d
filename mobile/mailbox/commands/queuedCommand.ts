import * as Predicate from "effect/Predicate"
import * as Schema from "effect/Schema"

// What a lawyer decides is a command for a computer. Until the computer has carried it out, it is in one of these states.
// `after` leads it from one to the next:
//
//   waiting   On the phone, to go to the computer itself or into its mailbox. Next: posted, taken, done or failed.
//             If a tick is older than a day, the lawyer is asked. Next: waiting by `renewCommand`, or dropped.
//   posted    In the computer's mailbox. Next: taken or failed, done if it is a tick, waiting if the mailbox forgets it.
//   taken     Fetched by the computer, which has not said yet what came of it. Next: done or failed.
//   failed    The lawyer is told, and may have it sent again. Next: waiting by `renewCommand`, or dropped.

/** The operations that computers carry out for a phone that cannot reach them. */
export const OfflineOperation = Schema.Literals([
  "assistant.decide",
  "assistant.sendPrompt",
  "assistant.answer",
  "workbench.completeEvent",
  "workbench.completeTask",
  "workbench.createEvent",
  "workbench.createTask"
])
export type OfflineOperation = typeof OfflineOperation.Type

export const QueuedOfflineCommand = Schema.Struct({
  /** The id that the caller has chosen. It lets a computer recognize a command that it has carried out before. */
  id: Schema.String,
  /** The envelope's id. It is the same for every attempt, so that the mailbox keeps only one copy. */
  envelopeId: Schema.String,
  /** The account of the lawyer who made the decision. */
  accountId: Schema.String,
  environmentId: Schema.String,
  op: OfflineOperation,
  payload: Schema.Unknown,
  /** The name of the card or to-do on the screen where the lawyer decided. */
  title: Schema.optionalKey(Schema.String),
  /**
   * The name under which the lawyer's choices for this command are stored. They are kept until the computer has carried it out.
   */
  chosen: Schema.optionalKey(Schema.String),
  /** When it was decided, in ISO 8601. */
  createdAt: Schema.String,
  /** Tries at the mailbox that have failed. The computer itself is asked whenever it is connected. */
  attempts: Schema.Int,
  nextAttemptAt: Schema.String,
  state: Schema.Literals(["waiting", "posted", "taken", "failed"]),
  /** Only set for a failed command: the computer's reason, or null if the command never got there. */
  givenUp: Schema.optionalKey(Schema.NullOr(Schema.String)),
  /**
   * True if the command was sent to the computer, but no answer came. It may have been carried out, so the phone checks before
   * sending it again.
   */
  isAsked: Schema.optionalKey(Schema.Boolean),
  /** True if the mailbox had the command and has forgotten it, so that it is sent a second time. */
  isForgotten: Schema.optionalKey(Schema.Boolean)
})
export type QueuedOfflineCommand = typeof QueuedOfflineCommand.Type

export type OfflineCommand = Pick<
  QueuedOfflineCommand,
  "chosen" | "environmentId" | "id" | "op" | "payload" | "title"
>

/** What the lawyer is asked about in one question. */
export type AskedCommands = readonly [QueuedOfflineCommand, ...ReadonlyArray<QueuedOfflineCommand>]

export const isTick = ({ op }: OfflineCommand): boolean =>
  op === "workbench.completeTask" || op === "workbench.completeEvent"

/** What the mailbox says of a command. */
export type Receipt = "pending" | "delivered" | "expired" | "unknown"

/** What a computer says of a command that it will not carry out. */
export interface Refusal {
  readonly reason: string
}

export type News = Receipt | "done" | Refusal

/** The command after news from its mailbox or its computer. Null when it leaves the queue. */
export const after = (command: QueuedOfflineCommand, news: News): QueuedOfflineCommand | null => {
  // A mailbox does not say whether the computer could do it: the case of a new hearing may be gone, or a card decided elsewhere.
  // So the computer is asked. It does each command once, and says so or refuses again. Only a tick counts as done.
  const taken = isTick(command) ? null : { ...command, state: "taken" as const, isAsked: true }
  if (typeof news === "object") return { ...command, state: "failed", givenUp: news.reason }
  switch (news) {
    case "pending":
      return command.state === "posted" ? command : { ...command, state: "posted" }
    case "delivered":
      return taken
    case "done":
      return null
    case "expired":
      return { ...command, state: "failed", givenUp: null }
    case "unknown":
      if (command.state !== "posted") return command
      // The mailbox forgets what was taken some time ago, and also what nobody came for. So the command is sent once more: a
      // computer that has done it does not do it again. If it is forgotten again, it was taken both times.
      return command.isForgotten === true
        ? taken
        : { ...command, state: "waiting", isAsked: true, isForgotten: true }
  }
}

/** What is the same for every command that is decided now, be it for the first time or again. */
export const decidedAt = (now: number) => {
  const createdAt = new Date(now).toISOString()
  return { state: "waiting", createdAt, attempts: 0, nextAttemptAt: createdAt } as const
}

/** The command as it is sent again, because the lawyer wants that. */
export const renewCommand = (
  { givenUp, isForgotten: _, ...command }: QueuedOfflineCommand,
  now: number,
  { makeEnvelopeId, makeId }: { readonly makeEnvelopeId: () => string; readonly makeId: () => string }
): QueuedOfflineCommand => {
  const again = { ...command, ...decidedAt(now) }
  if (givenUp === undefined) return again
  const envelopeId = makeEnvelopeId()
  // It may have reached the computer after all. With the same id it is not done twice.
  if (givenUp === null) return { ...again, envelopeId }
  // Under the same id, a computer would answer with the same refusal.
  const id = makeId()
  const { payload } = command
  const isNamed = Predicate.hasProperty(payload, "commandId")
  return { ...again, envelopeId, id, payload: isNamed ? { ...payload, commandId: id } : payload }
}

/** Earlier versions of the app wrote marks in place of the state. */
const withState = (entry: unknown): unknown => {
  if (!Predicate.isObjectKeyword(entry) || "state" in entry) return entry
  const { givenUp, isAsked, isPosted, isTaken } = entry as Readonly<Record<string, unknown>>
  const state = givenUp !== undefined ? "failed" : isTaken ? "taken" : isPosted ? "posted" : "waiting"
  return { ...entry, state, isAsked: Boolean(isAsked || isTaken) }
}

const decode = Schema.decodeUnknownOption(QueuedOfflineCommand)

/** Reads a command of the file. None if only a later version of the app knows it. */
export const readCommand = (entry: unknown) => decode(withState(entry))
