import { useState } from "react"
import type { ViewProps } from "react-native"
import { useIsSeen } from "../../theme/navigation/useIsSeen"
import { useAreScreensCovered } from "../../theme/overlays/coveredScreens"
import { DecidingView } from "../../theme/presses/DecidingView"

/**
 * Holds all buttons of what an agent asks for. Give it a key, as a `DecidingView`. If it came while another screen or a window lay
 * over it, it is as new to the user when that has gone.
 */
export function RequestView(props: ViewProps) {
  const isSeen = useIsSeen()
  const isInSight = !useAreScreensCovered() && isSeen
  const [wasInSight, setWasInSight] = useState(isInSight)
  if (isInSight && !wasInSight) setWasInSight(true)
  return <DecidingView {...props} isUnasked isDeciding={wasInSight} />
}
