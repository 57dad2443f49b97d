import { type SetStateAction, useSyncExternalStore } from "react"
import type { IsValue } from "./keptStore"
import { keptValues } from "./keptValues"

const isChange = <Value>(next: SetStateAction<Value>): next is (last: Value) => Value =>
  typeof next === "function"

/**
 * Stands in for `useState` where something is chosen or typed that would be missed: it outlives the row, the screen and
 * the app. There is `first` until then, and again after the returned `forget`, to be called once it is sent or decided.
 */
export const useKeptState = <Value>(
  name: string,
  isValue: IsValue<Value>,
  first: Value
): readonly [value: Value, set: (next: SetStateAction<Value>) => void, forget: () => void] => {
  const read = () => keptValues.get(name, isValue)
  const valueOf = (kept: Value | undefined) => (kept === undefined ? first : kept)
  return [
    valueOf(useSyncExternalStore(keptValues.subscribe, read)),
    (next) => keptValues.keep(name, isChange(next) ? next(valueOf(read())) : next),
    () => keptValues.forget(name)
  ]
}
