import { FontDisplay, loadFonts } from "../../platform/screen/fonts"
import { SANS_FILES } from "./sansFiles"

/** The app's own typeface without serifs. Usual texts stand in its medium weight. */
export const VESK_ORA_SANS = "VeskoraSansV1"

let loading: Promise<boolean> | undefined

/** Loads the typeface, which is large, when a text in it is first shown. Resolves to false if it cannot be loaded. */
export const loadSansFonts = (): Promise<boolean> =>
  (loading ??= loadFonts([
    {
      fontFamily: VESK_ORA_SANS,
      fontDefinitions: [
        { path: SANS_FILES.medium, weight: 500, display: FontDisplay.SWAP },
        { path: SANS_FILES.semibold, weight: 600, display: FontDisplay.SWAP }
      ]
    }
  ]).then(
    () => true,
    () => false
  ))
