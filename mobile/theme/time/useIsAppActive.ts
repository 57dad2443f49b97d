import { useSyncExternalStore } from "react"
import { appState } from "../../platform/device/appState"

const isActive = () => appState.current() === "active"

/** False while the app is in the background, where asking for news would be wasted. */
export const useIsAppActive = (): boolean => useSyncExternalStore(appState.subscribe, isActive)
