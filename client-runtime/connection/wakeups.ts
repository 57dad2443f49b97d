import * as Context from "effect/Context"
import * as Layer from "effect/Layer"
import type * as Stream from "effect/Stream"

/**
 * - application-active: the app came to the foreground
 * - application-active-probe: it came back after a short absence, or the network's kind changed
 * - application-active-reconnect: it came back after so long that open sockets cannot be trusted
 * - credentials-changed: the relay account's credentials changed
 */
export type ConnectionWakeup =
  | "application-active"
  | "application-active-probe"
  | "application-active-reconnect"
  | "credentials-changed"

export class ConnectionWakeups extends Context.Service<
  ConnectionWakeups,
  { readonly changes: Stream.Stream<ConnectionWakeup> }
>()("@quarnix/client-runtime/connection/wakeups/ConnectionWakeups") {}

export const layer = (implementation: ConnectionWakeups["Service"]) =>
  Layer.succeed(ConnectionWakeups, implementation)

export const isApplicationActiveWakeup = (kind: ConnectionWakeup) => kind !== "credentials-changed"

/** A reconnect brings a new session, which subscriptions follow by themselves. */
export const shouldResubscribeAfterWakeup = (kind: ConnectionWakeup) =>
  kind === "application-active" || kind === "application-active-probe"
