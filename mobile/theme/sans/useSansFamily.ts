import { makeListeners } from "@quarnix/shared/listeners"
import { useSyncExternalStore } from "react"
import { loadSansFonts, VESK_ORA_SANS } from "./sansFont"

const { subscribe, tell } = makeListeners()
let isLoaded = false

const subscribeAndLoad = (listener: () => void) => {
  if (!isLoaded) {
    void loadSansFonts().then((loaded) => {
      if (isLoaded === loaded) return
      isLoaded = loaded
      tell()
    })
  }
  return subscribe(listener)
}

/** The name of the app's own typeface without serifs, for a style. Undefined until it is loaded: then the system's stands in. */
export const useSansFamily = (): string | undefined =>
  useSyncExternalStore(subscribeAndLoad, () => isLoaded) ? VESK_ORA_SANS : undefined
