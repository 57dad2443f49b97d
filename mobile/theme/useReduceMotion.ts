import { useEffect, useState } from "react"
import { AccessibilityInfo } from "react-native"

/** Whether the user has asked the system to keep things still, also when that changes. */
export const useReduceMotion = (): boolean => {
  const [reduces, setReduces] = useState(false)
  useEffect(() => {
    let isShown = true
    const subscription = AccessibilityInfo.addEventListener("reduceMotionChanged", setReduces)
    AccessibilityInfo.isReduceMotionEnabled().then(
      (enabled) => isShown && setReduces(enabled),
      () => undefined
    )
    return () => {
      isShown = false
      subscription.remove()
    }
  }, [])
  return reduces
}
