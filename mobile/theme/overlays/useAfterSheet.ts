import { useRef } from "react"
import { useWhenLeft } from "../navigation/useWhenLeft"

/**
 * For choices in a sheet that open something else, such as another sheet or a picker of the system. They open once the sheet is
 * gone: it would cover the other sheet, and close the picker together with itself.
 */
export const useAfterSheet = <Options extends ReadonlyArray<unknown>>(
  close: (...options: Options) => void
) => {
  const chosen = useRef<(() => void) | undefined>(undefined)
  // A link may lead to another client's case while the sheet closes.
  useWhenLeft(() => (chosen.current = undefined))
  return {
    /**
     * Closes the sheet, and keeps `act` for `begin`. When the user only closes the sheet, leave `act` out: an earlier choice is
     * then forgotten.
     */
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
