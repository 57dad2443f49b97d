import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { relayCloseReasonAtom } from "@quarnix/client-runtime/relay/closeReasons"
import type { RelayPairingMetadata } from "@quarnix/client-runtime/relay/relayPairing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { DEVICE_NOT_ONLINE } from "@quarnix/contracts/relay/relaySocket"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Stream from "effect/Stream"
import { awaitRelayPairing } from "../../persistence/connections/relayPairings"
import { discoverAccountDesktops } from "./accountDesktops"

// The relay leads only the account that is signed in at a computer. A colleague who shares the computer reaches it directly.

/** Computers to which the relay has refused to lead, by their ids there. */
const refused = new Set<string>()

/** Whether it is worth a try to reach the computer over the relay. After a refusal, the relay has to name it first. */
export const mayBeReached = Effect.fnUntraced(function* (did: string) {
  if (!refused.has(did)) return true
  const own = yield* discoverAccountDesktops
  return own.some(({ deviceId }) => deviceId === did)
})

/** The relay refuses at once. What ends a connection later has other reasons. */
const LONGEST_WAIT = "10 seconds"

/**
 * For a computer that is being connected over the relay for the first time. Goes back to its own address if the relay refuses
 * to lead there, and resolves with whether it did.
 */
export const leaveRelayIfRefused = Effect.fnUntraced(function* (pairing: RelayPairingMetadata) {
  const { did, environmentId } = pairing
  const { retryNow, stateChanges } = yield* EnvironmentRegistry
  const first = yield* stateChanges(environmentId).pipe(
    // The connection from before may not have ended yet.
    Stream.dropWhile(({ phase }) => phase === "connected"),
    Stream.filter(({ phase }) => phase === "connected" || phase === "backoff"),
    Stream.runHead,
    Effect.timeoutOption(LONGEST_WAIT)
  )
  const hasFailed = Option.getOrNull(Option.flatten(first))?.phase === "backoff"
  const close = appAtomRegistry.get(relayCloseReasonAtom(environmentId))
  if (!hasFailed || close?.code !== DEVICE_NOT_ONLINE) return false
  refused.add(did)
  yield* awaitRelayPairing(pairing)
  yield* retryNow(environmentId)
  return true
})
