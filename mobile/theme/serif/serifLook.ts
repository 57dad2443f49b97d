import type { TextStyle } from "react-native"
import { VESK_ORA_SERIF_REGULAR, VESK_ORA_SERIF_SEMIBOLD } from "./serifFonts"

export interface SerifLook {
  readonly regular: TextStyle
  readonly semibold: TextStyle
}

const OWN: SerifLook = {
  regular: { fontFamily: VESK_ORA_SERIF_REGULAR },
  semibold: { fontFamily: VESK_ORA_SERIF_SEMIBOLD }
}

const OF_SYSTEM: SerifLook = {
  regular: { fontFamily: "serif" },
  semibold: { fontFamily: "serif", fontWeight: "600" }
}

/** The typeface of documents. Until it is loaded, the system's own stands in. */
export const serifLook = (isLoaded: boolean): SerifLook => (isLoaded ? OWN : OF_SYSTEM)
