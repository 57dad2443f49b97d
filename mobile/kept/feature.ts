import type { Feature } from "../theme/navigation/feature"

export const kept: Feature = {
  cleaners: [() => import("./keptCleaner")]
}
