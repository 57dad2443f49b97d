import { useEffect, useState } from "react"
import type { Question } from "./question"

/**
 * The question that is open now. `turn` differs for each one: use it as the dialog's key, so that each begins afresh.
 */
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
