import { BEARER_PROTOCOL_PREFIX, RELAY_PROTOCOL } from "@quarnix/contracts/relay/relaySocket"
import type { OpenWebSocket } from "./webSocket"

/** Browsers cannot send headers with a socket, so the token goes into its list of protocols. */
export const openWebSocket: OpenWebSocket = (url, { headers }) =>
  new WebSocket(url, [RELAY_PROTOCOL, headers.Authorization.replace("Bearer ", BEARER_PROTOCOL_PREFIX)])
