import { useState, useSyncExternalStore } from "react"
import type { ViewProps } from "react-native"
import { firstAlert, subscribeToAlerts } from "../../platform/screen/alertQueue"
import { useIsSeen } from "../../theme/navigation/useIsSeen"
import { useAreScreensCovered } from "../../theme/overlays/coveredScreens"
import { isOverlayModal, subscribeToOverlays } from "../../theme/overlays/overlayRegistry"
import { DecidingView } from "../../theme/presses/DecidingView"

const isAlertOpen = () => firstAlert() !== undefined

/** Whether no other screen, window, menu or alert lies over this screen. */
const useIsInSight = (): boolean => {
  const isSeen = useIsSeen()
  const isBehindWindow = useAreScreensCovered()
  const isBehindMenu = useSyncExternalStore(subscribeToOverlays, isOverlayModal)
  const isBehindAlert = useSyncExternalStore(subscribeToAlerts, isAlertOpen)
  return isSeen && !isBehindWindow && !isBehindMenu && !isBehindAlert
}

/**
 * Holds all buttons of what an agent asks for. Give it a key, as a `DecidingView`. If it came while something else lay over it, it is
 * as new to the user when that has gone.
 */
export function RequestView(props: ViewProps) {
  const isInSight = useIsInSight()
  const [wasInSight, setWasInSight] = useState(isInSight)
  if (isInSight && !wasInSight) setWasInSight(true)
  return <DecidingView {...props} isUnasked isDeciding={wasInSight} />
}
