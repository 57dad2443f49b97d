import { BEARER_PROTOCOL_PREFIX, RELAY_PROTOCOL } from "@quarnix/contracts/relay/relaySocket"
import type { OpenWebSocket } from "./webSocket"

/** Browsers send no headers with a socket, but a list of protocols. */
export const openWebSocket: OpenWebSocket = (url, { headers }) =>
  new WebSocket(url, [RELAY_PROTOCOL, headers.Authorization.replace("Bearer ", BEARER_PROTOCOL_PREFIX)])
