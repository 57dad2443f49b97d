import type { AppState, AppStateName } from "./appState"

const listeners = new Set<(state: AppStateName) => void>()
let now: AppStateName = "active"

export const appState: AppState = {
  current: () => now,
  subscribe: (listener) => {
    listeners.add(listener)
    return () => void listeners.delete(listener)
  }
}

/** What the user or the system does to the app. */
export const moveAppTo = (state: AppStateName): void => {
  now = state
  for (const listener of listeners) listener(state)
}
