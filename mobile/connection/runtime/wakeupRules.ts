import type { ConnectionWakeup } from "@quarnix/client-runtime/connection/wakeups"
import type { NetworkState } from "../../platform/device/network"

/** After so long in the background the system may have closed sockets without a word. */
const MOBILE_BACKGROUND_RECONNECT_AFTER_MS = 10_000

export const mobileApplicationActiveWakeup = (backgroundedAt: number | null, now: number): ConnectionWakeup =>
  backgroundedAt !== null && now - backgroundedAt >= MOBILE_BACKGROUND_RECONNECT_AFTER_MS
    ? "application-active-reconnect"
    : "application-active-probe"

type NetworkType = NetworkState["type"]

const isRealType = (type: NetworkType) => type !== null && type !== "NONE" && type !== "UNKNOWN"

/** Whether open sockets have to be tested: when a phone goes from Wi-Fi to the mobile network, they die silently. */
export const shouldProbeOnNetworkTypeChange = (
  previousType: NetworkType,
  { isConnected, type }: NetworkState
): boolean => isConnected === true && isRealType(type) && previousType !== null && previousType !== type

/** The network type to compare the next state with. A state without a type leaves the last known one. */
export const rememberedNetworkType = (
  previousType: NetworkType,
  { isConnected, type }: NetworkState
): NetworkType => {
  if (isConnected === false) return null
  return isConnected === true && isRealType(type) ? type : previousType
}
