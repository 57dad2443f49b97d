import { OrchestrationDispatchCommandError } from "@quarnix/contracts/orchestration/orchestrationMethods"
import * as Cause from "effect/Cause"
import * as Predicate from "effect/Predicate"

/** Matches the errors of sockets, the RPC client and connections. Some of them begin with a computer's name. */
const TRANSPORT_FAILURES = [
  /\bSocketCloseError\b/i,
  /\bSocketOpenError\b/i,
  /\bSocket is not connected\b/i,
  /Unable to connect to the Orvel server WebSocket\./i,
  /\bis not connected\.$/i,
  /\bdisconnected\.$/i,
  /\bcould not establish a WebSocket connection\.$/i,
  /\bClientProtocolError\b/i,
  /\bRpcClientError\b/i,
  /\bping timeout\b/i
]

/** Whether an error means that the connection failed, and not the request. The request can then be tried again. */
export const isTransportConnectionErrorMessage = (value: unknown): boolean => {
  if (typeof value !== "string") return false
  const text = value.trim()
  return TRANSPORT_FAILURES.some((pattern) => pattern.test(text))
}

/** A conversation's error message for the user. Null for a lost connection, which is no error of the conversation. */
export const sanitizeThreadErrorMessage = (message: string | null | undefined): string | null =>
  message === undefined || isTransportConnectionErrorMessage(message) ? null : message

const MOST_VALUES_SEARCHED = 128

/** What a failure wraps, the nearest first. */
const wrappedIn = (failure: object): ReadonlyArray<unknown> => [
  ...("cause" in failure ? [failure.cause] : []),
  ...(Cause.isCause(failure)
    ? failure.reasons.flatMap((reason) =>
        reason._tag === "Fail" ? [reason.error] : reason._tag === "Die" ? [reason.defect] : []
      )
    : []),
  ...("errors" in failure && Array.isArray(failure.errors) ? (failure.errors as Array<unknown>) : [])
]

/** The id under which the computer's log has the failure. */
export const findErrorTraceId = (error: unknown): string | null => {
  const waiting = [error]
  const seen = new Set<object>()
  for (let searched = 0; searched < MOST_VALUES_SEARCHED && waiting.length > 0; searched++) {
    const value = waiting.pop()
    if (!Predicate.isObjectKeyword(value) || seen.has(value)) continue
    seen.add(value)
    if ("traceId" in value && typeof value.traceId === "string" && value.traceId.trim() !== "") {
      return value.traceId
    }
    waiting.push(...wrappedIn(value).toReversed())
  }
  return null
}

/** The computer refused a command that was to create a thread, and has taken the thread back. */
export const wasBootstrapThreadDeleted = (error: unknown): boolean =>
  error instanceof OrchestrationDispatchCommandError && error.bootstrapThreadDisposition === "deleted"
