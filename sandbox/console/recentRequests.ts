import { Repetitions } from "./repetitions.ts"

/** As many as one reads back after something went wrong. */
const KEPT = 200
/** Of each call. A piece of an upload may be large. */
const INPUTS_KEPT = 20

export interface SeenRequest {
  /** Milliseconds since the epoch. */
  readonly at: number
  /** Whom it was sent to: a computer's label, or the name of a service. */
  readonly service: string
  /** A method and a path, or the name of a socket's method. Never what was sent with it. */
  readonly request: string
  /** A status, or how it ended in a word. */
  readonly outcome: string
  readonly durationMs: number
}

const UUID = /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i

/** A long part with digits may be a token. */
const mayBeSecret = (segment: string): boolean =>
  segment.length >= 20 && /\d/.test(segment) && !UUID.test(segment)

/** The path of a request, without its query and without parts that look like a token. */
export const readablePath = (url: string): string =>
  url
    .replace(/[?#].*$/s, "")
    .split("/")
    .map((segment) => (mayBeSecret(segment) ? "…" : segment))
    .join("/")

/** What was asked of the sandbox lately, the newest first. */
export class RecentRequests {
  #seen: ReadonlyArray<SeenRequest> = []
  readonly #counts = new Map<string, number>()
  readonly repetitions = new Repetitions()
  readonly #inputs = new Map<string, ReadonlyArray<unknown>>()

  get all(): ReadonlyArray<SeenRequest> {
    return this.#seen
  }

  note(request: SeenRequest): void {
    this.#seen = [request, ...this.#seen.slice(0, KEPT - 1)]
    this.#counts.set(request.request, this.countOf(request.request) + 1)
  }

  /** Since the sandbox was started. */
  countOf(request: string): number {
    return this.#counts.get(request) ?? 0
  }

  /** What came with the calls of that name, the latest first. For tests, which want to know what a computer was told. */
  inputsOf(call: string): ReadonlyArray<unknown> {
    return this.#inputs.get(call) ?? []
  }

  keepInput(call: string, input: unknown): void {
    this.#inputs.set(call, [input, ...this.inputsOf(call).slice(0, INPUTS_KEPT - 1)])
  }
}
