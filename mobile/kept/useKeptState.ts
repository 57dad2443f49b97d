import { type SetStateAction, useSyncExternalStore } from "react"
import type { IsValue } from "./keptStore"
import { keptValues } from "./keptValues"

const isChange = <Value>(next: SetStateAction<Value>): next is (last: Value) => Value =>
  typeof next === "function"

/**
 * Like `useState`, for choices and texts that the user would miss: they outlive the row, the screen and the app. Call the
 * returned `forget` once they are sent or decided; the value is then `first` again.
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
