import { AppState as SystemAppState } from "react-native"

/**
 * "inactive" is the moment in which something of the system lies over the app. A hidden browser tab is in the
 * "background".
 */
export type AppStateName = "active" | "inactive" | "background" | "unknown"

export interface AppState {
  readonly current: () => AppStateName
  /** Calls the listener after every change, until the returned function is called. */
  readonly subscribe: (listener: (state: AppStateName) => void) => () => void
}

const nameOf = (state: string | null | undefined): AppStateName =>
  state === "active" || state === "inactive" || state === "background" ? state : "unknown"

export const appState: AppState = {
  current: () => nameOf(SystemAppState.currentState),
  subscribe: (listener) => {
    const subscription = SystemAppState.addEventListener("change", (state) => listener(nameOf(state)))
    return () => subscription.remove()
  }
}
