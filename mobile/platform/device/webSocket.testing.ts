import type { OpenWebSocket } from "./webSocket"

export const openWebSocket: OpenWebSocket = (url, options) => new WebSocket(url, options as never)
