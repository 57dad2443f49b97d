import type { WsRpcGroup } from "@quarnix/contracts/rpc/wsRpcGroup"
import type * as RpcGroup from "effect/rpc/RpcGroup"

/** Set by the server on every call that arrives over a socket, to name the connection that it came from. */
export const CONNECTION_HEADER = "x-connection"

/** Handlers of some of the socket's methods. */
export type SocketHandlers = Partial<RpcGroup.HandlersFrom<RpcGroup.Rpcs<typeof WsRpcGroup>>>
