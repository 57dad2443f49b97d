import { useEffect, useState } from "react"

/** Longer than anybody takes for the second of two taps. */
const UNREAD_MS = 600

/** Whether a request has only just taken the place of another one. A press now would be meant for that. */
export const useIsUnread = (requestId: string): boolean => {
  const [readId, setReadId] = useState<string | null>(null)
  useEffect(() => {
    const timer = setTimeout(() => setReadId(requestId), UNREAD_MS)
    return () => clearTimeout(timer)
  }, [requestId])
  return readId !== requestId
}
