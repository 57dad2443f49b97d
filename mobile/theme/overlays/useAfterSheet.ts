import { useRef } from "react"

/**
 * For what is chosen in a sheet and opens something else. It begins once the sheet has gone, which would cover another
 * sheet, and take a picker of the system away with it.
 */
export const useAfterSheet = <Options extends ReadonlyArray<unknown>>(
  close: (...options: Options) => void
) => {
  const chosen = useRef<(() => void) | undefined>(undefined)
  return {
    /** Without anything to do, when the user only closes the sheet: an earlier choice then does not come back. */
    closeAnd: (act?: () => void, ...options: Options) => {
      chosen.current = act
      close(...options)
    },
    begin: () => {
      const act = chosen.current
      chosen.current = undefined
      act?.()
    }
  }
}
