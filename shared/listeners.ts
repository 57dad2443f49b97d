export interface Listeners<Told extends ReadonlyArray<unknown>> {
  /** Returns a function that ends the subscription. */
  readonly subscribe: (listener: (...told: Told) => void) => () => void
  readonly tell: (...told: Told) => void
}

/** A listener may unsubscribe and subscribe again while it is being told, and is not told twice. */
export const makeListeners = <Told extends ReadonlyArray<unknown> = []>(): Listeners<Told> => {
  const listeners = new Set<(...told: Told) => void>()
  return {
    subscribe: (listener) => {
      const own = (...told: Told) => listener(...told)
      listeners.add(own)
      return () => void listeners.delete(own)
    },
    tell: (...told) => {
      const present = Array.from(listeners)
      for (const listener of present) if (listeners.has(listener)) listener(...told)
    }
  }
}
