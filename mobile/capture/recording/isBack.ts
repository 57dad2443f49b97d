import { appState } from "../../platform/device/appState"

/** How long the app may take to be in front again after the system's question for the microphone. */
const RETURN_MS = 2000

const isHere = () => appState.current() !== "background"

/** Whether the app is in front again after the system's question. */
export const isBack = async (): Promise<boolean> => {
  if (isHere()) return true
  const answeredAt = Date.now()
  return new Promise((resolve) => {
    const decide = () => {
      clearTimeout(timer)
      unsubscribe()
      // A phone lets no timer run in the background, so a lawyer who has left the app may be back only an hour later.
      resolve(isHere() && Date.now() - answeredAt < RETURN_MS)
    }
    const timer = setTimeout(decide, RETURN_MS)
    const unsubscribe = appState.subscribe(decide)
  })
}
