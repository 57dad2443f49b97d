import { useState } from "react"
import { useIsSeen } from "./useIsSeen"

/** The value as it was when the screen was last seen, so that a covered screen is not drawn again for every change. */
export const useWhileSeen = <Value>(value: Value): Value => {
  const isSeen = useIsSeen()
  const [shown, setShown] = useState(() => value)
  if (isSeen && shown !== value) setShown(() => value)
  return isSeen ? value : shown
}
