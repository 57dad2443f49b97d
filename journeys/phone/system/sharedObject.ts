type Listener = (...event: ReadonlyArray<never>) => void

export class EventEmitter {
  readonly #listeners = new Map<string, Set<Listener>>()

  addListener(event: string, listener: Listener) {
    const listeners = this.#listeners.get(event) ?? new Set()
    this.#listeners.set(event, listeners.add(listener))
    return { remove: () => void listeners.delete(listener) }
  }
  removeListener(event: string, listener: Listener) {
    this.#listeners.get(event)?.delete(listener)
  }
  removeAllListeners(event: string) {
    this.#listeners.delete(event)
  }
  emit(event: string, ...parts: ReadonlyArray<unknown>) {
    for (const listener of this.#listeners.get(event) ?? []) listener(...(parts as ReadonlyArray<never>))
  }
  listenerCount(event: string) {
    return this.#listeners.get(event)?.size ?? 0
  }
}

/** What the app holds of the system's own objects. */
export class SharedObject extends EventEmitter {
  release() {}
}
