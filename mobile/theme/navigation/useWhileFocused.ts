import { useIsFocused } from "@react-navigation/native"
import { useState } from "react"

/** The value; while another screen covers this one, what it was before: nobody sees the screen follow. */
export const useWhileFocused = <Value>(value: Value): Value => {
  const isFocused = useIsFocused()
  const [shown, setShown] = useState(() => value)
  if (isFocused && shown !== value) setShown(() => value)
  return isFocused ? value : shown
}
