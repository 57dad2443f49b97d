import type { ConnectionError } from "./errors.ts"

export type NetworkStatus = "online" | "offline" | "unknown"

/**
 * How a computer's connection is, as its supervisor publishes it. Every change is a whole new record.
 *
 * - available: nobody wants it connected
 * - offline: wanted, but the phone has no network
 * - connecting: an attempt is running
 * - connected: an RPC session is ready
 * - backoff: waiting for the next attempt after a failure that passes by itself
 * - blocked: stopped after a failure that does not
 */
export interface ConnectionState {
  readonly desired: boolean
  readonly network: NetworkStatus
  readonly phase: "available" | "offline" | "connecting" | "connected" | "backoff" | "blocked"
  /** How far the running attempt is; null in every phase but "connecting". */
  readonly stage: ConnectionStage | null
  /** Number of the attempt in the present run of failures, from 1; 0 when available. */
  readonly attempt: number
  /** Number of the connection being made or held, else of the connections made so far. */
  readonly generation: number
  /** What led to the present phase, or preceded the running attempt. */
  readonly lastFailure: ConnectionError | null
  /** When the next attempt starts, in milliseconds since the epoch; set only in "backoff". */
  readonly retryAt: number | null
}

export type ConnectionStage = "preparing" | "opening" | "synchronizing"

/** Stands for a computer whose supervisor has not yet said anything. */
export const AVAILABLE_CONNECTION_STATE: ConnectionState = Object.freeze({
  desired: false,
  network: "unknown",
  phase: "available",
  stage: null,
  attempt: 0,
  generation: 0,
  lastFailure: null,
  retryAt: null
})

/** The coarse phase by which data mirrored from a computer says how fresh it is. */
export const connectionProjectionPhase = (
  state: ConnectionState
): "synchronizing" | "ready" | "disconnected" => {
  switch (state.phase) {
    case "connecting":
      return "synchronizing"
    case "connected":
      return "ready"
    default:
      return "disconnected"
  }
}
