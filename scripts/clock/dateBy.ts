/**
 * An engine's `Date`, which takes the current time from `now`. This function is also sent to browsers as text, so it uses nothing
 * from outside.
 */
export const dateBy = (EngineDate: DateConstructor, now: () => number): DateConstructor => {
  EngineDate.now = now
  return new Proxy(EngineDate, {
    apply: () => new EngineDate(now()).toString(),
    construct: (_, parts, made) => Reflect.construct(EngineDate, parts.length === 0 ? [now()] : parts, made)
  })
}
