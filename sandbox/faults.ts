import { WsRpcGroup } from "@quarnix/contracts/rpc/wsRpcGroup"
import { PositiveInt, TrimmedNonEmptyString } from "@quarnix/contracts/schema"
import * as Schema from "effect/Schema"

// What a server of the sandbox does wrong on purpose, so that people and tests can see how the app
// takes it. A server reads its switches whenever it is about to act; nobody tells it of a change.

/** What an answer over HTTP can be instead. */
const BROKEN_ANSWERS = [
  /** 401: the token is refused. */
  "unauthorized",
  /** 403 with the code "user_blocked". */
  "blocked",
  /** 429 with a time to wait. */
  "busy",
  /** 500 with a page of HTML where JSON is expected. */
  "html",
  /** The proper answer, cut off in the middle. */
  "half"
] as const

const Kind = Schema.Literals([
  /** The proper answer, once `delayMs` are over. */
  "slow",
  /** It fails with `message`, and takes no effect. */
  "refuse",
  /** No answer until the client gives up. */
  "silence",
  /** The connection drops when the call arrives; it takes no effect. */
  "drop-before",
  /** The call takes effect, and the connection drops before the client is told. A subscription is told one thing. */
  "drop-after",
  ...BROKEN_ANSWERS
])

const isKnown = Schema.makeFilter((call: string) =>
  call.startsWith("/") || WsRpcGroup.requests.has(call.replace(/ .*/, ""))
    ? undefined
    : "a method of a computer, or a path"
)

/** Something that goes wrong with calls, whichever method or route they are for. */
export const CallFault = Schema.Struct({
  /**
   * Which calls it is for, such as "server.getConfig", "orchestration.dispatchCommand thread.pin" or "/auth". A name also
   * stands for all that begin with it. All calls are meant where it is left out.
   */
  call: Schema.optionalKey(TrimmedNonEmptyString.check(isKnown)),
  as: Kind,
  message: Schema.optionalKey(TrimmedNonEmptyString),
  /** Other members of the method's own error, such as its reason. */
  details: Schema.optionalKey(Schema.Record(Schema.String, Schema.Unknown)),
  /** Milliseconds to wait before anything else happens. */
  delayMs: Schema.optionalKey(Schema.Int.check(Schema.isBetween({ minimum: 0, maximum: 120_000 }))),
  /** So many calls, then all is well again; without it the fault stays until it is taken away. */
  times: Schema.optionalKey(PositiveInt)
})
export type CallFault = typeof CallFault.Type

export const ServiceFaults = Schema.Struct({
  /** The first that concerns a call is what happens to it. */
  calls: Schema.Array(CallFault),
  /** The names of the server's own switches that are on. */
  on: Schema.Array(Schema.String)
})
export type ServiceFaults = typeof ServiceFaults.Type

export const ComputerFaults = Schema.Struct({
  ...ServiceFaults.fields,
  /** Keys of the descriptor's capabilities that it leaves out, as an older computer would. */
  capabilitiesOff: Schema.Array(Schema.String)
})
export type ComputerFaults = typeof ComputerFaults.Type

export const NO_SERVICE_FAULTS: ServiceFaults = { calls: [], on: [] }

export const NO_COMPUTER_FAULTS: ComputerFaults = { ...NO_SERVICE_FAULTS, capabilitiesOff: [] }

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

  isOn(name: string): boolean {
    return this.#now.on.includes(name)
  }

  set(change: Partial<Faults>): void {
    this.#now = { ...this.#now, ...change }
  }

  reset(): void {
    this.#now = this.#none
  }
}

/** A method by its name, and by the kind of command where it carries one: "orchestration.dispatchCommand thread.pin". */
export const callName = (method: string, payload: unknown): string =>
  typeof payload === "object" && payload !== null && "type" in payload && typeof payload.type === "string"
    ? `${method} ${payload.type}`
    : method

const concerns = ({ as, call = "" }: CallFault, name: string): boolean => {
  if (!name.startsWith("/") && BROKEN_ANSWERS.some((kind) => kind === as)) return false
  return call === "" || name === call || (name.startsWith(call) && /[ /?]/.test(name.charAt(call.length)))
}

/** What is to happen to the call that just arrived, or null. Asking counts as a call. */
export const takeCallFault = (switches: FaultSwitches<ServiceFaults>, name: string): CallFault | null => {
  const { calls } = switches.now
  const fault = calls.find((each) => concerns(each, name))
  if (fault?.times === undefined) return fault ?? null
  const left = fault.times > 1 ? [{ ...fault, times: fault.times - 1 }] : []
  switches.set({ calls: calls.flatMap((each) => (each === fault ? left : [each])) })
  return fault
}
