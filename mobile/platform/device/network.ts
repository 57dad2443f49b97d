import { addNetworkStateListener, getNetworkStateAsync, type NetworkState as State } from "expo-network"

export interface NetworkState {
  /** Null when the device cannot tell. */
  readonly isConnected: boolean | null
  /** What carries the traffic. A browser only ever says "NONE" or "UNKNOWN". */
  readonly type: `${NonNullable<State["type"]>}` | null
}

export interface Network {
  readonly state: () => Promise<NetworkState>
  /** Calls the listener after every change, until the returned function is called. */
  readonly subscribe: (listener: (state: NetworkState) => void) => () => void
}

const networkState = ({ isConnected, type }: State): NetworkState => ({
  isConnected: isConnected ?? null,
  type: type ?? null
})

export const network: Network = {
  state: async () => networkState(await getNetworkStateAsync()),
  subscribe: (listener) => {
    const subscription = addNetworkStateListener((state) => listener(networkState(state)))
    return () => subscription.remove()
  }
}
