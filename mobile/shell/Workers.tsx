import { type ComponentType, lazy, Suspense, useSyncExternalStore } from "react"
import { firstPicture } from "../start/firstPicture"
import { FEATURES } from "./features"

const RETRY_MS = 5000

type Load = () => Promise<{ readonly default: ComponentType }>

/** A worker has no screen on which the user could retry, so its code is asked for until it has loaded. */
const untilLoaded = async (load: Load): ReturnType<Load> => {
  for (;;) {
    try {
      return await load()
    } catch {
      await new Promise((resolve) => setTimeout(resolve, RETRY_MS))
    }
  }
}

const WORKERS = FEATURES.flatMap(({ workers = [] }) => workers).map((load) => lazy(() => untilLoaded(load)))

/**
 * What has to run for as long as someone is signed in. The first screen goes before: its code is loaded and drawn while
 * the picture of it still stands.
 */
export function Workers() {
  const isPicture = useSyncExternalStore(firstPicture.subscribe, () => firstPicture.current() !== null)
  if (isPicture) return null
  return WORKERS.map((Worker, position) => (
    <Suspense key={position}>
      <Worker />
    </Suspense>
  ))
}
