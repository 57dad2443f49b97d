import { ConnectionCredentialStore } from "@quarnix/client-runtime/connection/credentialStore"
import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import type { RelayPairingMetadata } from "@quarnix/client-runtime/relay/relayPairing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { createRuntimeCommand, runAtomCommand } from "@quarnix/client-runtime/state/commands"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { useEffect } from "react"
import { environmentPresentations } from "../connection/computers/environments"
import { connectionAtomRuntime } from "../connection/runtime/connectionRuntime"
import { awaitedRelayPairingsAtom, endRelayWait } from "../persistence/connections/relayPairings"
import { addressOf } from "./knownComputer"
import { isLedTo, leaveRelayIfRefused } from "./relay/colleaguesComputers"
import { setUpRelay } from "./relay/relayRegistration"

/**
 * Computers that are reached directly although their code named a relay, and whose relay can be asked for now. One that the relay
 * has refused need not be connected: it may be the user's own, and she may be in another network by now.
 */
const dueAtom = Atom.make((get) =>
  [...get(awaitedRelayPairingsAtom).values()].filter(
    ({ environmentId, wasRefused = false }) =>
      wasRefused ||
      get(environmentPresentations.presentationAtom(environmentId))?.connection.phase === "connected"
  )
).pipe(Atom.withLabel("mobile:late-relays"))

const askForRelay = createRuntimeCommand(connectionAtomRuntime, {
  label: "mobile:connection:ask-for-relay",
  execute: Effect.fnUntraced(function* (pairing: RelayPairingMetadata) {
    const { did, environmentId, relayUrl, wasRefused = false } = pairing
    const { entries, retryNow } = yield* EnvironmentRegistry
    const known = SubscriptionRef.getUnsafe(entries).get(environmentId)
    const address = known === undefined ? null : addressOf(known)
    const credential = yield* (yield* ConnectionCredentialStore).get(`bearer:${environmentId}`)
    if (address === null || Option.isNone(credential)) return
    if (!wasRefused) yield* setUpRelay(pairing, address, credential.value.token)
    else if (yield* isLedTo(did)) yield* endRelayWait(environmentId, relayUrl)
    else return
    // Connects anew, now over the relay. The direct connection is not encrypted.
    yield* retryNow(environmentId)
    yield* leaveRelayIfRefused(pairing)
  })
})

/**
 * The time between two attempts. The user may sign in on the computer right after the pairing, and then leave the office. The
 * computer does not tell of it.
 */
const AGAIN_MS = 15_000

/**
 * Moves computers to the relay as soon as it leads to them. A computer that was not signed in when it was paired is asked itself,
 * while it is connected. For a computer that the relay has refused, the relay's list is asked.
 */
export const followLateRelays = (): (() => void) => {
  const ask = (pairings: ReadonlyArray<RelayPairingMetadata>) => {
    for (const pairing of pairings) {
      void runAtomCommand(appAtomRegistry, askForRelay, pairing, { reportFailure: false })
    }
  }
  let before: ReadonlyArray<string> = []
  /** Computers that were asked before. One that is refused again waits for the timer: the list may be behind the relay. */
  const asked = new Set<string>()
  const end = appAtomRegistry.subscribe(
    dueAtom,
    (due) => {
      const news = due.filter(
        ({ environmentId, wasRefused = false }) =>
          !before.includes(environmentId) && !(wasRefused && asked.has(environmentId))
      )
      for (const { environmentId } of news) asked.add(environmentId)
      before = due.map(({ environmentId }) => environmentId)
      ask(news)
    },
    { immediate: true }
  )
  const timer = setInterval(() => ask(appAtomRegistry.get(dueAtom)), AGAIN_MS)
  return () => {
    end()
    clearInterval(timer)
  }
}

export default function LateRelays() {
  useEffect(followLateRelays, [])
  return null
}
