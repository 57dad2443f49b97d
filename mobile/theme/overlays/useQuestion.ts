import { useEffect, useState } from "react"
import type { Question } from "./question"

/** What is asked right now. A question that follows another has another turn: as a key that makes the dialog start anew. */
export const useQuestion = <Request>(question: Question<Request>) => {
  const [asked, setAsked] = useState<{ readonly request: Request | null; readonly turn: number }>({
    request: null,
    turn: 0
  })
  useEffect(
    () => question.host((request) => setAsked(({ turn }) => ({ request, turn: turn + 1 }))),
    [question]
  )
  return asked
}
