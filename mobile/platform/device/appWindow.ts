import { useEffect } from "react"
import { appState } from "./appState"

// While another app is in front, Android may close the window (activity) of this one, and opens a new one when the user comes
// back. The app's memory is still there, but most answers for the old window, such as a picked file, never arrive.

const awaiting = new Set<() => void>()

/** Some answers still reach the new window, within this time. */
const LATE_MS = 1000

const whenInFront = (run: () => void) => {
  if (appState.current() === "active") return run()
  const unsubscribe = appState.subscribe((state) => {
    if (state !== "active") return
    unsubscribe()
    run()
  })
}

/** To be called once, in the root component of the window. */
export const useAppWindow = (): void =>
  useEffect(() => {
    const lost = [...awaiting]
    if (lost.length > 0) whenInFront(() => setTimeout(() => lost.forEach((giveUp) => giveUp()), LATE_MS))
  }, [])

/** Thrown when the answer of another app will not come any more. */
export class AnswerLost extends Error {
  constructor() {
    super("手机没有把结果交回梧岚，请再试一次。")
  }
}

/** Waits for what another app answers, and rejects with `AnswerLost` once that cannot come any more. */
export const answerToWindow = async <A>(answer: Promise<A>): Promise<A> => {
  let giveUp = () => {}
  const lost = new Promise<never>((_, reject) => {
    giveUp = () => reject(new AnswerLost())
  })
  awaiting.add(giveUp)
  try {
    return await Promise.race([answer, lost])
  } finally {
    awaiting.delete(giveUp)
  }
}
