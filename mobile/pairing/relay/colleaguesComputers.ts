import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { relayCloseReasonAtom } from "@quarnix/client-runtime/relay/closeReasons"
import type { RelayPairingMetadata } from "@quarnix/client-runtime/relay/relayPairing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { DEVICE_NOT_ONLINE } from "@quarnix/contracts/relay/relaySocket"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Stream from "effect/Stream"
import { awaitRelayPairing } from "../../persistence/connections/relayPairings"
import { discoverAccountDesktops } from "./accountDesktops"

// The relay leads only the account that is signed in at a computer. A colleague who shares the computer reaches it directly.

/** Whether the relay leads to the computer with this id. The relay can be asked from any network. */
export const isLedTo = Effect.fnUntraced(function* (did: string) {
  const own = yield* discoverAccountDesktops
  return own.some(({ deviceId }) => deviceId === did)
})

/** Long enough for a second try, if the first one fails for another reason. */
const LONGEST_WAIT = "1 minute"

const isRefused = (environmentId: EnvironmentId): boolean =>
  appAtomRegistry.get(relayCloseReasonAtom(environmentId))?.code === DEVICE_NOT_ONLINE

/**
 * Watches the first connection of a computer over the relay. Goes back to the computer's own address if the relay refuses to lead
 * there, and resolves with whether it did.
 */
export const leaveRelayIfRefused = Effect.fnUntraced(function* (pairing: RelayPairingMetadata) {
  const { environmentId } = pairing
  const { retryNow, stateChanges } = yield* EnvironmentRegistry
  const first = yield* stateChanges(environmentId).pipe(
    // The connection from before may not have ended yet.
    Stream.dropWhile(({ phase }) => phase === "connected"),
    Stream.filter(({ phase }) => phase === "connected" || (phase === "backoff" && isRefused(environmentId))),
    Stream.runHead,
    Effect.timeoutOption(LONGEST_WAIT)
  )
  if (Option.getOrNull(Option.flatten(first))?.phase !== "backoff") return false
  yield* awaitRelayPairing({ ...pairing, wasRefused: true })
  yield* retryNow(environmentId)
  return true
})
