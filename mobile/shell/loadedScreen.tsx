import { type ComponentType, lazy, useState } from "react"

type Load = () => Promise<{ readonly default: ComponentType }>

let openings = 0

/** From now on, screens whose code did not arrive ask for it again. */
export const loadScreensAgain = (): void => void openings++

/**
 * A screen whose code is loaded when it is first opened. React keeps a failure to load for good, so the next opening after
 * one starts over; not before, or a phone without a network would ask without end.
 */
export const loadedScreen = (load: Load): ComponentType => {
  let failedAt: number | undefined
  const start = () => {
    failedAt = undefined
    return lazy(() =>
      load().catch((error: unknown) => {
        failedAt = openings
        throw error
      })
    )
  }
  let latest = start()
  const current = () => {
    if (failedAt !== undefined && failedAt !== openings) latest = start()
    return latest
  }
  return function LoadedScreen() {
    const [Screen] = useState(current)
    return <Screen />
  }
}
