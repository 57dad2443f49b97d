import type { RelayHost } from "@quarnix/client-runtime/relay/relayWebSocket"
import { accountClient, notifyAccountAuthFailure } from "../../account/accountClient"
import { getDeviceToken } from "../../account/accountSession"
import { runtime } from "../../persistence/runtime"
import { cipher } from "../../platform/device/cipher"
import { randomBytes } from "../../platform/device/random"
import { openWebSocket } from "../../platform/device/webSocket"
import { isProductRelay } from "./productRelay"
import { loadOrCreateRelayKeyPair } from "./relayKeyPair"

/** This phone, and who is signed in on it, as connections over the relay need them. */
export const relayHost: RelayHost = {
  device: { openWebSocket, cipher, randomBytes },
  loadKeyPair: loadOrCreateRelayKeyPair,
  isProductRelay,
  getDeviceToken,
  onTokenRefused: notifyAccountAuthFailure,
  // The account client signs out by itself if the service refuses the token.
  checkToken: (token) => void runtime.runPromise(accountClient.devices(token)).catch(() => undefined)
}
