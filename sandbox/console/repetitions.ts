/**
 * The same question within this time, in milliseconds, is a repetition. The app asks again after a second, as it measures that,
 * and on a busy machine this may be less here.
 */
const SOON_MS = 500

/** For so long after a change, a client may hear of it only now, and ask again what it asked a moment before. */
const HEARD_AFTER_MS = 2000

/** What was answered a moment before, and asked again all the same. */
export interface Repetition {
  /** Milliseconds since the epoch. */
  readonly at: number
  readonly call: string
  readonly input: unknown
  readonly afterMs: number
}

/** Finds questions that a client asks twice. Each costs a lawyer on the way time and data. */
export class Repetitions {
  /** When each client asked each question last, by its words. */
  readonly #asked = new Map<string, Map<string, number>>()
  /** When each client changed something last. */
  readonly #changed = new Map<string, number>()
  #found: ReadonlyArray<Repetition> = []

  get all(): ReadonlyArray<Repetition> {
    return this.#found
  }

  note(client: string, call: string, input: unknown): void {
    const questions = this.#asked.get(client) ?? new Map<string, number>()
    this.#asked.set(client, questions)
    const question = JSON.stringify([call, input])
    const at = Date.now()
    const afterMs = at - (questions.get(question) ?? 0)
    const hasHeard = at - (this.#changed.get(client) ?? 0) >= HEARD_AFTER_MS
    if (afterMs < SOON_MS && hasHeard) this.#found = [...this.#found, { at, call, input, afterMs }]
    questions.set(question, at)
  }

  /** For a client that has a reason to ask this call again: its next questions of that kind repeat nothing. */
  expectAgain(client: string, call: string): void {
    const questions = this.#asked.get(client) ?? new Map<string, number>()
    for (const question of questions.keys())
      if (question.startsWith(`["${call}",`)) questions.delete(question)
  }

  /** For a client that has changed something, or got no answer: all its questions are new ones. */
  forget(client: string): void {
    this.#asked.delete(client)
    this.#changed.set(client, Date.now())
  }
}
