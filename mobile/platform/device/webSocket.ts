import type { WebSocketLike } from "effect/socket/Socket"

interface OpenWebSocketOptions {
  readonly headers: { readonly Authorization: string }
}

/** Opens a socket with the access token of its user. */
export type OpenWebSocket = (url: string, options: OpenWebSocketOptions) => WebSocketLike

type PhonesWebSocket = new (url: string, protocols: undefined, options: OpenWebSocketOptions) => WebSocketLike

export const openWebSocket: OpenWebSocket = (url, options) =>
  new (WebSocket as unknown as PhonesWebSocket)(url, undefined, options)
