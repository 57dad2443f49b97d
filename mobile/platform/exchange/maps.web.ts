import type { Maps } from "./maps"
import { webMapOf } from "./webMap"

export const maps: Maps = {
  show: async (place) => void window.open(webMapOf(place), "_blank", "noopener,noreferrer")
}
