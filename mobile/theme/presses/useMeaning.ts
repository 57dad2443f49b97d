import { useLayoutEffect, useRef } from "react"
import { catchSecondTap } from "./pressGuard"

/**
 * For a button that stays in its place, but does something else from time to time: a second tap is not meant for the new action.
 */
export const useMeaning = (meaning: string | boolean): void => {
  const before = useRef(meaning)
  useLayoutEffect(() => {
    if (before.current !== meaning) catchSecondTap()
    before.current = meaning
  }, [meaning])
}
