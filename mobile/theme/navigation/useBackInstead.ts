import { use, useEffect, useEffectEvent } from "react"
import { useIsSeen } from "./useIsSeen"
import { WayBackContext } from "./wayBack"

/** While `mayBack` is true, going back calls `goBack` and does not leave the screen. */
export const useBackInstead = (mayBack: boolean, goBack: () => void): void => {
  const isOffered = useIsSeen() && mayBack
  const listen = use(WayBackContext)
  const back = useEffectEvent(goBack)
  useEffect(() => {
    if (!isOffered) return
    return listen(() => {
      back()
      return true
    })
  }, [isOffered, listen])
}
