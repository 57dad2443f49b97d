import * as Effect from "effect/Effect"
import { useCallback, useEffect, useRef, useState } from "react"
import { getAccountUserId } from "../../account/accountSession"
import { authClientMetadata } from "../../account/clientMetadata"
import { getDeviceId } from "../../account/device/deviceId"
import { relayHost } from "../../connection/relay/relayHost"
import { runOrThrow } from "../../connection/runOrThrow"
import { listRelayPairingMetadata } from "../../persistence/connections/relayPairings"
import { connectRelayPairing } from "../pairingCommands"
import {
  type PairingPhone,
  pairOverRelay,
  type RelayPairingPhase,
  type RelayPairingSource
} from "./relayPairingRun"

const thisPhone: PairingPhone = {
  ...relayHost,
  getAccountUserId,
  getDeviceId,
  clientMetadata: authClientMetadata,
  knownKeyOf: (deviceId) => listRelayPairingMetadata().find(({ did }) => did === deviceId)?.publicKey ?? null,
  register: async (result) => void (await runOrThrow(connectRelayPairing, result))
}

interface RelayPairingHandle {
  /** Ends the pairing. Nothing is reported after that. */
  readonly cancel: () => void
}

export const startRelayPairing = (
  source: RelayPairingSource,
  onPhase: (phase: RelayPairingPhase) => void
): RelayPairingHandle => {
  const run = Effect.runFork(pairOverRelay(source, thisPhone, onPhase))
  return { cancel: () => run.interruptUnsafe() }
}

/**
 * Pairs with the given computer for as long as the view is there. Each new object starts a new pairing: to try again, pass
 * a copy of `source`.
 */
export const useRelayPairing = (source: RelayPairingSource | null) => {
  const [phase, setPhase] = useState<RelayPairingPhase | null>(null)
  const run = useRef<RelayPairingHandle | null>(null)
  const cancel = useCallback(() => {
    run.current?.cancel()
    setPhase(null)
  }, [])
  useEffect(() => {
    if (source === null) return
    run.current = startRelayPairing(source, setPhase)
    return cancel
  }, [source, cancel])
  return { phase, cancel }
}
