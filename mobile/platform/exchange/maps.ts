import * as Linking from "expo-linking"
import { steppingAside } from "../device/foregroundHandoff"
import { webMapOf } from "./webMap"

export interface Maps {
  /** Shows a place that is known by its name or its address. */
  readonly show: (place: string) => Promise<void>
}

const open = (url: string) => steppingAside(() => Linking.openURL(url))

export const maps: Maps = {
  show: async (place) => {
    try {
      await open(`geo:0,0?q=${encodeURIComponent(place)}`)
    } catch {
      // No map is installed.
      await open(webMapOf(place))
    }
  }
}
