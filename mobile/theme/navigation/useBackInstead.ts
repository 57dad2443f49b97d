import { useEffect, useEffectEvent } from "react"
import { onBack } from "../../platform/screen/backButton"
import { useIsSeen } from "./useIsSeen"

/** While `mayBack` is true, going back calls `goBack` and does not leave the screen. */
export const useBackInstead = (mayBack: boolean, goBack: () => void): void => {
  const isOffered = useIsSeen() && mayBack
  const back = useEffectEvent(goBack)
  useEffect(() => {
    if (!isOffered) return
    return onBack(() => {
      back()
      return true
    })
  }, [isOffered])
}
