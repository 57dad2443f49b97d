import { useEffect, useState } from "react"
import { loadFonts } from "../../platform/screen/fonts"
import { SERIF_FILES } from "./serifFiles"

export const VESK_ORA_SERIF_REGULAR = "VeskoraSerifV2-Regular"
export const VESK_ORA_SERIF_SEMIBOLD = "VeskoraSerifV2-SemiBold"

let loading: Promise<boolean> | undefined

/** Loads the large typeface of documents when a document is first shown. False if it cannot be loaded. */
const loadSerifFonts = (): Promise<boolean> =>
  (loading ??= loadFonts({
    [VESK_ORA_SERIF_REGULAR]: SERIF_FILES.regular,
    [VESK_ORA_SERIF_SEMIBOLD]: { uri: SERIF_FILES.semibold, weight: 600 }
  }).then(
    () => true,
    () => false
  ))

export const useSerifFontsLoaded = (): boolean => {
  const [isLoaded, setIsLoaded] = useState(false)
  useEffect(() => {
    let isHere = true
    void loadSerifFonts().then((loaded) => isHere && setIsLoaded(loaded))
    return () => void (isHere = false)
  }, [])
  return isLoaded
}
