import type { Network, NetworkState } from "./network"

const listeners = new Set<(state: NetworkState) => void>()
let now: NetworkState = { isConnected: true, type: "WIFI" }

export const network: Network = {
  state: async () => now,
  subscribe: (listener) => {
    listeners.add(listener)
    return () => void listeners.delete(listener)
  }
}

/** Changes the network and tells the app. */
export const moveNetworkTo = (state: NetworkState): void => {
  changeNetworkUnseen(state)
  for (const listener of listeners) listener(state)
}

/** Changes the network without telling the app, as while the phone sleeps. */
export const changeNetworkUnseen = (state: NetworkState): void => {
  now = state
}
