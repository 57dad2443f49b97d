import { useState } from "react"
import { useNow } from "../../theme/time/useNow"
import { isSameLocalDay } from "../rules/assistantTime"

/** Some moment of today, and the same one until tomorrow: for texts that name days and not minutes. */
export const useToday = (isSeen: boolean): number => {
  const now = useNow(isSeen)
  const [today, setToday] = useState(now)
  if (!isSameLocalDay(new Date(today), now)) setToday(now)
  return today
}
