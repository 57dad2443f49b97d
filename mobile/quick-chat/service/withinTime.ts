import { userFacingErrorText } from "../../theme/text/errorTexts"
import { QuickChatApiError } from "./quickChatApiError"

export interface TimeLimit {
  readonly limitMs: number
  /** The caller's signal. An error after it was aborted is passed on unchanged. */
  readonly signal?: AbortSignal | undefined
  /** What the user is told when the time is over, and when anything else fails. */
  readonly tooLate: string
  readonly otherwise: string
}

/** Runs a request until it is done, given up or too late. Whatever it began must heed the signal that it is given. */
export const withinTime = async <A>(
  { limitMs, otherwise, signal, tooLate }: TimeLimit,
  run: (signal: AbortSignal) => Promise<A>
): Promise<A> => {
  const ending = new AbortController()
  const giveUp = () => ending.abort()
  let isTooLate = false
  const timer = setTimeout(() => {
    isTooLate = true
    giveUp()
  }, limitMs)
  signal?.addEventListener("abort", giveUp)
  if (signal?.aborted === true) giveUp()
  try {
    return await run(ending.signal)
  } catch (error) {
    if (error instanceof QuickChatApiError || signal?.aborted === true) throw error
    // What failed on the phone itself, such as writing on a full disk, says so.
    throw new QuickChatApiError(isTooLate ? tooLate : userFacingErrorText(error, otherwise))
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener("abort", giveUp)
  }
}
