/** An engine's `Date` for which it is as late as a clock says. */
export const dateBy = (EngineDate: DateConstructor, now: () => number) =>
  class extends EngineDate {
    static override now = now
    constructor(...parts: []) {
      if (parts.length === 0) super(now())
      else super(...parts)
    }
  } as DateConstructor
