import { useSyncExternalStore } from "react"
import { appState } from "../platform/device/appState"

const isActive = () => appState.current() === "active"

/** False while the app is in the background: nobody sees what would be asked for then. */
export const useIsAppActive = (): boolean => useSyncExternalStore(appState.subscribe, isActive)
