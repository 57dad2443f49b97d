import * as Schema from "effect/Schema"
import { relayedComputer } from "../relay/relaySocketUrl.ts"

/** Failures that pass by themselves: the supervisor tries again on its ladder. */
export const ConnectionTransientReason = Schema.Literals([
  "network",
  "timeout",
  "transport",
  "endpoint-unavailable",
  "relay-unavailable",
  "remote-unavailable"
])
export type ConnectionTransientReason = typeof ConnectionTransientReason.Type

/** Failures that trying again does not cure. A later signal starts a new attempt; after "replaced", only the user can. */
export const ConnectionBlockedReason = Schema.Literals([
  "authentication",
  "configuration",
  "permission",
  "unsupported",
  "replaced"
])
export type ConnectionBlockedReason = typeof ConnectionBlockedReason.Type

// `detail` is a whole sentence: English, or Chinese where it is written for the user.

export class ConnectionTransientError extends Schema.TaggedError<ConnectionTransientError>()(
  "ConnectionTransientError",
  {
    reason: ConnectionTransientReason,
    detail: Schema.String,
    traceId: Schema.optionalKey(Schema.String)
  }
) {
  override get message() {
    return this.detail
  }
}

export class ConnectionBlockedError extends Schema.TaggedError<ConnectionBlockedError>()(
  "ConnectionBlockedError",
  {
    reason: ConnectionBlockedReason,
    detail: Schema.String,
    traceId: Schema.optionalKey(Schema.String)
  }
) {
  override get message() {
    return this.detail
  }
}

export type ConnectionError = ConnectionTransientError | ConnectionBlockedError

/** Follows the detail of a failure that a network between phone and relay may have caused. */
export const NETWORK_BLOCKING_HINT = "网络可能拦截了连接，可以换个网络（比如手机热点）再试。"

/** Adds the hint to a failure over the relay, where changing the network may help. */
export const withNetworkHint = (
  {
    socketUrl,
    target
  }: { readonly target: { readonly _tag: string }; readonly socketUrl?: string | undefined },
  detail: string
) => {
  const isRelayed = socketUrl !== undefined && relayedComputer(socketUrl) !== null
  return isRelayed || target._tag === "RelayConnectionTarget" ? `${detail} ${NETWORK_BLOCKING_HINT}` : detail
}
