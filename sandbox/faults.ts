import { PositiveInt, TrimmedNonEmptyString } from "@quarnix/contracts/schema"
import * as Schema from "effect/Schema"

// What a server of the sandbox does wrong on purpose, so that people and tests can see how the app
// takes it. A server reads its switches whenever it is about to act; nobody tells it of a change.

export const BrokenAnswer = Schema.Literals([
  /** 401: the token is refused. */
  "unauthorized",
  /** 403 with the code "user_blocked". */
  "blocked",
  /** 429 with a time to wait. */
  "busy",
  /** 500 with a page of HTML where JSON is expected. */
  "html",
  /** No answer until the client gives up. */
  "silence",
  /** The proper answer, cut off in the middle. */
  "half"
])
export type BrokenAnswer = typeof BrokenAnswer.Type

/** Each lasts until it is switched off, unless it says otherwise. */
export const ServiceFaults = Schema.Struct({
  /** Waited before every answer, over HTTP and over a socket. */
  delayMs: Schema.Int.check(Schema.isBetween({ minimum: 0, maximum: 120_000 })),
  answer: Schema.NullOr(
    Schema.Struct({
      as: BrokenAnswer,
      /** Only requests whose path begins so; all of them without it. */
      path: Schema.optionalKey(Schema.String),
      /** So many answers, then all is well again; without it the fault stays. */
      times: Schema.optionalKey(PositiveInt)
    })
  )
})
export type ServiceFaults = typeof ServiceFaults.Type

export const CommandFault = Schema.Union([
  /** The socket drops when the command arrives; it takes no effect. */
  Schema.Struct({ type: Schema.Literal("drop-before") }),
  /** The command takes effect, and the socket drops before the client is told. */
  Schema.Struct({ type: Schema.Literal("drop-after") }),
  Schema.Struct({ type: Schema.Literal("refuse"), message: TrimmedNonEmptyString })
])
export type CommandFault = typeof CommandFault.Type

export const ComputerFaults = Schema.Struct({
  ...ServiceFaults.fields,
  /** Happens to the next command only: the computer takes it with `takeCommandFault`. */
  nextCommand: Schema.NullOr(CommandFault),
  refuseTickets: Schema.Boolean,
  /** Sockets are accepted, and then nothing comes over them. */
  silentSockets: Schema.Boolean,
  /** The computer claims to be another one. */
  reportedEnvironmentId: Schema.NullOr(TrimmedNonEmptyString),
  /** Keys of the descriptor's capabilities that it leaves out, as an older computer would. */
  capabilitiesOff: Schema.Array(Schema.String)
})
export type ComputerFaults = typeof ComputerFaults.Type

export const NO_SERVICE_FAULTS: ServiceFaults = { delayMs: 0, answer: null }

export const NO_COMPUTER_FAULTS: ComputerFaults = {
  ...NO_SERVICE_FAULTS,
  nextCommand: null,
  refuseTickets: false,
  silentSockets: false,
  reportedEnvironmentId: null,
  capabilitiesOff: []
}

/** The switches of one server. They are forgotten when the sandbox ends: a restart puts all right. */
export class FaultSwitches<Faults extends ServiceFaults> {
  readonly #none: Faults
  #now: Faults

  constructor(none: Faults) {
    this.#none = none
    this.#now = none
  }

  get now(): Faults {
    return this.#now
  }

  set(change: Partial<Faults>): void {
    this.#now = { ...this.#now, ...change }
  }

  reset(): void {
    this.#now = this.#none
  }
}

/** What is to happen to the command that just arrived. Asking uses it up. */
export const takeCommandFault = (switches: FaultSwitches<ComputerFaults>): CommandFault | null => {
  const { nextCommand } = switches.now
  if (nextCommand !== null) switches.set({ nextCommand: null })
  return nextCommand
}

/** How the request for `path` is to be answered instead of properly, or null. Asking counts as an answer. */
export const takeBrokenAnswer = (
  switches: FaultSwitches<ServiceFaults>,
  path: string
): BrokenAnswer | null => {
  const { answer } = switches.now
  if (answer === null || !path.startsWith(answer.path ?? "")) return null
  if (answer.times !== undefined) {
    switches.set({ answer: answer.times > 1 ? { ...answer, times: answer.times - 1 } : null })
  }
  return answer.as
}
