import { useEffect } from "react"
import { appState } from "./appState"

// Behind another app, Android may close the window of this one. It opens a new one when the user comes back: all that the
// app knows is still there, but most of what was to be answered to the old window never comes.

const awaiting = new Set<() => void>()

/** Some answers find their way to the new window. They take no longer. */
const LATE_MS = 1000

const whenInFront = (run: () => void) => {
  if (appState.current() === "active") return run()
  const unsubscribe = appState.subscribe((state) => {
    if (state !== "active") return
    unsubscribe()
    run()
  })
}

/** To be called once in what each window draws. */
export const useAppWindow = (): void =>
  useEffect(() => {
    const lost = [...awaiting]
    if (lost.length > 0) whenInFront(() => setTimeout(() => lost.forEach((giveUp) => giveUp()), LATE_MS))
  }, [])

/** The answer of another app will not come any more. */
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
