import { appState } from "./appState"
import { answerToWindow } from "./appWindow"

/** Some parts of the system answer as soon as they are asked for, and lie over the app a moment later. */
const COMING_MS = 2000

interface Handoff {
  answeredAt: number | null
}

/** What the app has opened over itself since it was last in front. */
let handoffs: ReadonlyArray<Handoff> = []

// Not when they answer: a picker whose app has ended never does.
appState.subscribe((state) => {
  if (state === "active") handoffs = []
})

/**
 * Runs a picker, a share sheet or the like of the system, or another app. The user comes back from there to where she
 * was. Rejects with `AnswerLost` if no answer can come any more.
 */
export const steppingAside = async <A>(open: () => Promise<A>): Promise<A> => {
  const own: Handoff = { answeredAt: null }
  handoffs = [...handoffs, own]
  try {
    return await answerToWindow(open())
  } finally {
    own.answeredAt = Date.now()
  }
}

/** Whether it is the app itself that the user follows when she leaves it now. */
export const isForegroundHandoffActive = (): boolean =>
  handoffs.some(({ answeredAt }) => answeredAt === null || Date.now() - answeredAt < COMING_MS)
