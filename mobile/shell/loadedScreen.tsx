import { type ComponentType, lazy, useState } from "react"

type Load = () => Promise<{ readonly default: ComponentType }>

/**
 * A screen whose code is loaded when it is first opened. React keeps a failure to load for good, so each opening after
 * one starts over.
 */
export const loadedScreen = (load: Load): ComponentType => {
  const start = () =>
    lazy(() =>
      load().catch((error: unknown) => {
        latest = start()
        throw error
      })
    )
  let latest = start()
  return function LoadedScreen() {
    const [Screen] = useState(() => latest)
    return <Screen />
  }
}
