import { type ComponentType, lazy, useState } from "react"

type Load<Props> = () => Promise<{ readonly default: ComponentType<Props> }>

/** The code of a screen could not be loaded. That is no fault of the screen itself. */
export class ScreenNotLoadedError extends Error {
  override readonly name = "ScreenNotLoadedError"
}

let openings = 0

/** Lets screens whose code could not be loaded try again when they are next opened. */
export const loadScreensAgain = (): void => void openings++

/**
 * A screen whose code is loaded when it is first opened. React keeps a failure to load for good, so the next opening after
 * one starts over; not before, or a phone without a network would ask without end.
 */
export const loadedScreen = <Props extends object>(load: Load<Props>): ComponentType<Props> => {
  let failedAt: number | undefined
  const start = () => {
    failedAt = undefined
    return lazy(() =>
      load().catch((cause: unknown) => {
        failedAt = openings
        throw new ScreenNotLoadedError("The code of a screen did not arrive", { cause })
      })
    )
  }
  let latest = start()
  const current = () => {
    if (failedAt !== undefined && failedAt !== openings) latest = start()
    return latest
  }
  return function LoadedScreen(props: Props) {
    const [Screen] = useState(current)
    return <Screen {...props} />
  }
}
