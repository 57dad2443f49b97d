import { useLayoutEffect, useMemo, useRef } from "react"

/** Gives a function that stays the same and calls the latest one, so that views that get it are not drawn anew. */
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
