import { loadSansFonts, VESK_ORA_SANS } from "./sansFont"
import type * as Native from "./useSansFamily"

const FAMILY = `${VESK_ORA_SANS}, var(--font-sans)`

/** The browser itself changes to the typeface once it is loaded. */
export const useSansFamily: typeof Native.useSansFamily = () => {
  void loadSansFonts()
  return FAMILY
}
