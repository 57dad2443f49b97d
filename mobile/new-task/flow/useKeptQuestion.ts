import { useState } from "react"

/**
 * The question that the screen was given last, by its key. A link gives none: if one leads to the screen that is open already, the
 * lawyer goes on with what she is writing there.
 */
export const useKeptQuestion = (given: string | null): string | null => {
  const [kept, keep] = useState(given)
  if (given !== null && given !== kept) keep(given)
  return given ?? kept
}
