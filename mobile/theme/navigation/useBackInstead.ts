import { useIsFocused } from "@react-navigation/native"
import { useEffect, useEffectEvent } from "react"
import { onBack } from "../../platform/screen/backButton"

/** While it may, the way back does this instead of leaving the screen. */
export const useBackInstead = (mayBack: boolean, goBack: () => void): void => {
  const isOffered = useIsFocused() && mayBack
  const back = useEffectEvent(goBack)
  useEffect(() => {
    if (!isOffered) return
    return onBack(() => {
      back()
      return true
    })
  }, [isOffered])
}
