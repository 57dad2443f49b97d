/** The engine's `Date`, which takes the current time from `now`. */
export const dateBy = (EngineDate: DateConstructor, now: () => number) =>
  class extends EngineDate {
    static override now = now
    constructor(...parts: []) {
      if (parts.length === 0) super(now())
      else super(...parts)
    }
  } as DateConstructor
