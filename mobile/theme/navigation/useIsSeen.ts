import { NavigationContext } from "@react-navigation/native"
import { createContext, use, useSyncExternalStore } from "react"

/** False inside a main tab while another one is open. */
export const SelectedTabContext = createContext(true)

/** False while another screen or another main tab covers this one. */
export const useIsSeen = (): boolean => {
  const navigation = use(NavigationContext)
  const isSelected = use(SelectedTabContext)
  const subscribe = (onChange: () => void) => {
    const endings = [navigation?.addListener("focus", onChange), navigation?.addListener("blur", onChange)]
    return () => endings.forEach((end) => end?.())
  }
  // Outside of all screens there is no navigation, and nothing that could cover it.
  const isFocused = useSyncExternalStore(subscribe, () => navigation?.isFocused() ?? true)
  return isFocused && isSelected
}
