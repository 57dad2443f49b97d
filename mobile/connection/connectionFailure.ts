import { isLostConnection } from "@quarnix/client-runtime/rpc/environmentRpc"
import * as Predicate from "effect/Predicate"

const UNREACHED = new Set([
  "network",
  "timeout",
  "transport",
  "endpoint-unavailable",
  "relay-unavailable",
  "remote-unavailable"
])

const SOCKET_FAILURE = /^Socket(?:Read|Write|Open|Close)Error$/

/** Whether the computer could not be reached. False for an error with which it has answered. */
export const isConnectionFailure = (error: unknown): boolean => {
  if (isLostConnection(error)) return true
  if (!Predicate.hasProperty(error, "_tag") || typeof error._tag !== "string") return false
  const reason = Predicate.hasProperty(error, "reason") ? error.reason : undefined
  if (error._tag === "ConnectionTransientError") return UNREACHED.has(String(reason))
  const { _tag: cause = error._tag } = (Predicate.isObject(reason) ? reason : {}) as {
    readonly _tag?: string
  }
  return SOCKET_FAILURE.test(cause)
}
