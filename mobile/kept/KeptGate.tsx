import { type ReactNode, useSyncExternalStore } from "react"
import { keptValues } from "./keptValues"

/**
 * Shows nothing until the user's unsent choices and texts are read from the disk. Cards and forms would otherwise begin with
 * their default values, and the user could send those.
 */
export function KeptGate({ children }: { readonly children: ReactNode }) {
  return useSyncExternalStore(keptValues.subscribe, keptValues.isReady) && children
}
