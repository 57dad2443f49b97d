import { useEffect, useState } from "react"

/** The value once it has been the same for so long: what is typed is not searched letter by letter. */
export const useSettled = <A>(value: A, quietMs: number): A => {
  const [settled, setSettled] = useState(value)
  useEffect(() => {
    const timer = setTimeout(() => setSettled(() => value), quietMs)
    return () => clearTimeout(timer)
  }, [value, quietMs])
  return settled
}
