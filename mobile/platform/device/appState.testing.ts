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

/** Brings the app into this state, as the user or the system would. */
export const moveAppTo = (state: AppStateName): void => {
  now = state
  for (const listener of listeners) listener(state)
}
