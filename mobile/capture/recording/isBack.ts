import { appState } from "../../platform/device/appState"

/** How long the app may take to be in front again after the system's question for the microphone. */
const RETURN_MS = 2000

const isHere = () => appState.current() !== "background"

/** Whether the app is in front again after the system's question. */
export const isBack = async (): Promise<boolean> => {
  if (isHere()) return true
  return new Promise((resolve) => {
    const decide = () => {
      clearTimeout(timer)
      unsubscribe()
      resolve(isHere())
    }
    const timer = setTimeout(decide, RETURN_MS)
    const unsubscribe = appState.subscribe(decide)
  })
}
