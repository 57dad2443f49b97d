import { VESK_ORA_SERIF_REGULAR, VESK_ORA_SERIF_SEMIBOLD } from "./serifFonts"
import type * as Native from "./serifLook"

export type { SerifLook } from "./serifLook"

const OF_SYSTEM = '"Songti SC", SimSun, "Noto Serif CJK SC", serif'

const LOOK: ReturnType<typeof Native.serifLook> = {
  regular: { fontFamily: `"${VESK_ORA_SERIF_REGULAR}", ${OF_SYSTEM}` },
  semibold: { fontFamily: `"${VESK_ORA_SERIF_SEMIBOLD}", ${OF_SYSTEM}`, fontWeight: "600" }
}

/** The browser itself changes to the typeface once it is loaded, without a new drawing of the whole document. */
export const serifLook: typeof Native.serifLook = () => LOOK
