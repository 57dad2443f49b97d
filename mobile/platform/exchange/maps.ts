import * as Linking from "expo-linking"
import { webMapOf } from "./webMap"

export interface Maps {
  /** Shows a place that is known by its name or its address. */
  readonly show: (place: string) => Promise<void>
}

export const maps: Maps = {
  show: async (place) => {
    try {
      await Linking.openURL(`geo:0,0?q=${encodeURIComponent(place)}`)
    } catch {
      // No map is installed.
      await Linking.openURL(webMapOf(place))
    }
  }
}
