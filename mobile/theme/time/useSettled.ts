import { useEffect, useState } from "react"

/** The value once it has not changed for `quietMs`, so that a search does not run for every letter. */
export const useSettled = <A>(value: A, quietMs: number): A => {
  const [settled, setSettled] = useState(value)
  useEffect(() => {
    const timer = setTimeout(() => setSettled(() => value), quietMs)
    return () => clearTimeout(timer)
  }, [value, quietMs])
  return settled
}
