import { type ComponentType, lazy, Suspense } from "react"
import { FEATURES } from "./features"

const RETRY_MS = 5000

type Load = () => Promise<{ readonly default: ComponentType }>

/** Nobody looks at a worker whose code did not load, so it is tried until it has. */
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

/** What has to run for as long as someone is signed in. */
export function Workers() {
  return WORKERS.map((Worker, position) => (
    <Suspense key={position}>
      <Worker />
    </Suspense>
  ))
}
