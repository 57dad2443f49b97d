import { useLayoutEffect, useMemo, useRef } from "react"

/** Stays the same function while there is one, and does what the one drawn last does: a new one would draw its users anew. */
export const useLatest = <Given extends ReadonlyArray<unknown>, Result>(
  latest: ((...given: Given) => Result) | undefined
) => {
  const current = useRef(latest)
  useLayoutEffect(() => {
    current.current = latest
  })
  const isThere = latest !== undefined
  return useMemo(() => (isThere ? (...given: Given) => current.current?.(...given) : undefined), [isThere])
}
