import { type ComponentType, type ReactNode, useEffect, useState } from "react"
import { View } from "react-native"
import { onceShown } from "../platform/screen/onceShown"
import { useLateChange } from "../theme/presses/useLateChange"

type Load<Props> = () => Promise<{ readonly default: ComponentType<Props> }>

/** Thrown when the code of a screen could not be loaded. That is no fault of the screen itself. */
export class ScreenNotLoadedError extends Error {
  override readonly name = "ScreenNotLoadedError"
}

const notLoaded = new Set<() => Promise<unknown>>()

const PAUSE_MS = 30

/** Loads the code of all screens one after the other, with pauses in which the phone answers touches. */
export const loadScreensAhead = async (): Promise<void> => {
  for (const load of notLoaded) {
    await load().catch(() => {})
    await new Promise((resolve) => setTimeout(resolve, PAUSE_MS))
  }
}

/** What stands in for a screen that is not there yet. */
interface Meanwhile<Props> {
  readonly draw: (props: Props) => ReactNode
  /**
   * Whether the user waits for what is drawn here. She then sees it before the screen's code is run, which takes a slow phone a
   * while.
   */
  readonly comesFirst?: (props: Props) => boolean
}

const BLANK = { draw: () => <View className="flex-1 bg-screen" /> }

/**
 * A screen whose code is loaded when it is first opened, if not ahead, and tried again with each opening until it is
 * there. React has a way for this too, but once it shows what stands in for a screen, it does so for a third of a second.
 */
export const loadedScreen = <Props extends object>(
  source: Load<Props>,
  { comesFirst = () => false, draw }: Meanwhile<Props> = BLANK
): ComponentType<Props> => {
  const code: { screen?: ComponentType<Props> } = {}
  const load = async () => {
    const { default: screen } = await source()
    code.screen = screen
    notLoaded.delete(load)
    return screen
  }
  notLoaded.add(load)
  return function LoadedScreen(props: Props) {
    const [waits] = useState(() => comesFirst(props))
    const [Screen, setScreen] = useState(() => code.screen)
    const [failure, setFailure] = useState<ScreenNotLoadedError | null>(null)
    const isLoaded = Screen !== undefined
    useEffect(() => {
      if (isLoaded) return
      let isOpen = true
      const begin = () =>
        load().then(
          (screen) => {
            if (isOpen) setScreen(() => screen)
          },
          (cause: unknown) => {
            if (isOpen) setFailure(new ScreenNotLoadedError("The code of a screen did not arrive", { cause }))
          }
        )
      const prevent = waits ? onceShown(begin) : undefined
      if (!waits) begin()
      return () => {
        isOpen = false
        prevent?.()
      }
    }, [isLoaded, waits])
    useLateChange(isLoaded)
    if (failure !== null) throw failure
    return Screen === undefined ? draw(props) : <Screen {...props} />
  }
}
