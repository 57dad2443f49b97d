import { useState } from "react"
import { useIsSeen } from "./useIsSeen"

/** The value; while another screen or main tab covers this one, what it was before: nobody sees the screen follow. */
export const useWhileSeen = <Value>(value: Value): Value => {
  const isSeen = useIsSeen()
  const [shown, setShown] = useState(() => value)
  if (isSeen && shown !== value) setShown(() => value)
  return isSeen ? value : shown
}
