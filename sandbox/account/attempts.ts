/** Counts how often something was tried under a key, and says when it has been often enough. */
export class Attempts {
  readonly #limit: number
  readonly #windowMs: number
  readonly #counts = new Map<string, { count: number; readonly endsAt: number }>()

  constructor({ limit, windowMs }: { readonly limit: number; readonly windowMs: number }) {
    this.#limit = limit
    this.#windowMs = windowMs
  }

  /** Counts one attempt, or answers with the seconds to wait until the next may be made. */
  take(key: string, now: number): number | null {
    for (const [known, { endsAt }] of this.#counts) if (endsAt <= now) this.#counts.delete(known)
    const entry = this.#counts.get(key)
    if (entry === undefined) {
      this.#counts.set(key, { count: 1, endsAt: now + this.#windowMs })
      return null
    }
    if (entry.count >= this.#limit) return Math.ceil((entry.endsAt - now) / 1000)
    entry.count++
    return null
  }

  forget(key: string): void {
    this.#counts.delete(key)
  }
}
