import { type ReactNode, useSyncExternalStore } from "react"
import { keptValues } from "./keptValues"

/**
 * Shows nothing before it is known what was chosen on cards and typed into forms: they would begin with what they propose,
 * and could be decided with that.
 */
export function KeptGate({ children }: { readonly children: ReactNode }) {
  return useSyncExternalStore(keptValues.subscribe, keptValues.isReady) && children
}
