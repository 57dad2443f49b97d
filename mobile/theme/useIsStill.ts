import { useIsSeen } from "./navigation/useIsSeen"
import { useReduceMotion } from "./useReduceMotion"

/**
 * Whether an animation without an end has to rest: because the user has asked the system to keep things still, or because another
 * screen covers it. There, each of its frames would still be worked out, which costs battery.
 */
export const useIsStill = (): boolean => {
  const isSeen = useIsSeen()
  return useReduceMotion() || !isSeen
}
