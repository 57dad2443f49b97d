import { appState } from "./appState"
import { answerToWindow } from "./appWindow"

/** Some pickers and share sheets answer as soon as they are asked to open, and cover the app only a moment later. */
const COMING_MS = 2000

interface Handoff {
  answeredAt: number | null
}

/** What the app has opened over itself since it was last in front. */
let handoffs: ReadonlyArray<Handoff> = []

// Handoffs are forgotten when the app is in front again, and not when they are answered: a picker whose app has ended never
// answers.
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

/** A link, such as that of a notification, may bring the user back. The screen that it names takes a moment to open. */
const OPENING_MS = 500

/**
 * Waits while the user looks at another app. Until she is back, the system opens nothing for this one, or opens it over what she
 * reads there.
 */
export const untilInFront = async (): Promise<void> => {
  while (appState.current() === "background") {
    await new Promise<void>((resolve) => {
      const unsubscribe = appState.subscribe((state) => {
        if (state !== "active") return
        unsubscribe()
        setTimeout(resolve, OPENING_MS)
      })
    })
  }
}

/** Whether the user leaves the app now because it has opened a picker, a share sheet or another app for her. */
export const isForegroundHandoffActive = (): boolean =>
  handoffs.some(({ answeredAt }) => answeredAt === null || Date.now() - answeredAt < COMING_MS)
