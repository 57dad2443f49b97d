import { DEVICE_NOT_ONLINE, RELAY_ENDED } from "@quarnix/contracts/relay/relaySocket"
import type * as Effect from "effect/Effect"

/** How the relay ends a phone's connection. */
export interface Ending {
  readonly code: number
  readonly reason: string
  /** Told in a message of its own before. */
  readonly isAnnounced?: boolean
}

export const announced = (reason: string): Ending => ({ code: RELAY_ENDED, reason, isAnnounced: true })

export const NOT_ONLINE: Ending = { code: DEVICE_NOT_ONLINE, reason: "device_not_online" }

export type Frame = string | Uint8Array

/** A phone that asked the relay for a computer, as that computer sees it. */
export interface PhoneLink {
  /** The next frame, in the order in which they were sent. */
  readonly take: Effect.Effect<Frame>
  readonly send: (frame: Frame) => Effect.Effect<void>
  /** The first ending counts. */
  readonly end: (ending: Ending) => Effect.Effect<void>
}
