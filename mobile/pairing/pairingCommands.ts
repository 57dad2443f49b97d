import { RemoteEnvironmentAuthorization } from "@quarnix/client-runtime/authorization/remoteEnvironmentAuthorization"
import { ConnectionBlockedError } from "@quarnix/client-runtime/connection/errors"
import {
  type BearerConnectionUpdateInput,
  ConnectionOnboarding,
  preparePairingRegistration
} from "@quarnix/client-runtime/connection/onboarding"
import type {
  BearerConnectionRegistration,
  ConnectionCatalogEntry
} from "@quarnix/client-runtime/connection/registrations"
import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { clearRelayReplaced } from "@quarnix/client-runtime/relay/closeReasons"
import { createRuntimeCommand } from "@quarnix/client-runtime/state/commands"
import { createAtomCommandScheduler } from "@quarnix/client-runtime/state/commandScheduler"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { removeDeviceRegistration } from "../account/device/deviceRegistrationTable"
import { connectionAtomRuntime } from "../connection/runtime/connectionRuntime"
import { syncKeyStore } from "../mailbox/keys/syncKeys"
import { relayPairingOf } from "../persistence/connections/relayPairings"
import { showAlert } from "../platform/screen/alerts"
import { proveSame } from "./knownComputer"
import { type PairingPublicKeyInvalidError, parsePairingUrl } from "./pairingLink"
import { leaveRelayIfRefused } from "./relay/colleaguesComputers"
import { noteRelay, prepareRelayRegistration, type RelayPairingResult } from "./relay/relayRegistration"
import { withNameOnPhone } from "./reportedName"

const knownComputer = (environmentId: EnvironmentId) =>
  Effect.map(EnvironmentRegistry, ({ entries }) => SubscriptionRef.getUnsafe(entries).get(environmentId))

/** Registers a computer and connects it. Store first how it is reached: the first attempt to connect needs that. */
const connect = Effect.fnUntraced(function* (
  registration: BearerConnectionRegistration,
  known: ConnectionCatalogEntry | undefined
) {
  const { environmentId } = registration.target
  // A computer that is paired anew may be a new installation: it learns of this phone again, and is asked for its key.
  yield* removeDeviceRegistration(environmentId)
  yield* Effect.promise(() => syncKeyStore.doubt(environmentId).catch(() => undefined))
  // Access that was granted before, or taken over by another phone, does not count any more.
  clearRelayReplaced(environmentId)
  const { invalidate } = yield* RemoteEnvironmentAuthorization
  if (invalidate !== undefined) yield* invalidate(environmentId)
  const registry = yield* EnvironmentRegistry
  yield* registry.register(yield* withNameOnPhone(registration, known))
  return environmentId
})

/** Tells the user that the computer is reached only directly, while she is still beside it. */
const tellIfDirect = (isDirect: boolean) =>
  Effect.sync(() => {
    if (isDirect)
      showAlert(
        "中继不可用",
        "电脑没有连上中继，或者登录的不是你的账号。现在只能在同一网络里直连，中继可用以后会自动改用。"
      )
  })

/** Pairs the computer that a link names, and connects it. Gives its id. */
const connectPairing = Effect.fn("mobile.connection.connectPairing")(function* (pairingUrl: string) {
  const link = yield* Effect.try({
    try: () => parsePairingUrl(pairingUrl),
    catch: (error) =>
      new ConnectionBlockedError({
        reason: "configuration",
        detail: (error as PairingPublicKeyInvalidError).message
      })
  })
  const registration = yield* preparePairingRegistration({ pairingUrl })
  const { environmentId } = registration.target
  const known = yield* knownComputer(environmentId)
  yield* proveSame(environmentId, known, {
    address: registration.profile.httpBaseUrl,
    publicKey: link.publicKey ?? null,
    isListed: false
  })
  yield* noteRelay(registration, link)
  yield* connect(registration, known)
  const relayed = relayPairingOf(environmentId)
  if (relayed !== null) yield* Effect.forkDetach(Effect.tap(leaveRelayIfRefused(relayed), tellIfDirect))
  return environmentId
})

/** Adds a computer that let the phone in over the relay, and connects it. */
const registerRelayPairing = Effect.fn("mobile.connection.registerRelayPairing")(function* (
  result: RelayPairingResult
) {
  const { environmentId } = result.environment
  const known = yield* knownComputer(environmentId)
  yield* proveSame(environmentId, known, { address: null, publicKey: result.pk, isListed: result.isListed })
  return yield* connect(yield* prepareRelayRegistration(result, known), known)
})

const scheduler = createAtomCommandScheduler()

/** A link works only once, so a second press joins the pairing that the first has begun. */
export const connectPairingUrl = createRuntimeCommand(connectionAtomRuntime, {
  label: "mobile:connection:connect-pairing-url",
  scheduler,
  concurrency: { mode: "singleFlight", key: (pairingUrl: string) => pairingUrl },
  execute: connectPairing
})

export const connectRelayPairing = createRuntimeCommand(connectionAtomRuntime, {
  label: "mobile:connection:connect-relay-pairing",
  scheduler,
  concurrency: {
    mode: "singleFlight",
    key: ({ environment }: RelayPairingResult) => environment.environmentId
  },
  execute: registerRelayPairing
})

export const updateBearerConnection = createRuntimeCommand(connectionAtomRuntime, {
  label: "mobile:connection:update-bearer",
  scheduler,
  concurrency: { mode: "serial", key: ({ environmentId }: BearerConnectionUpdateInput) => environmentId },
  execute: (input: BearerConnectionUpdateInput) =>
    Effect.flatMap(ConnectionOnboarding, (onboarding) => onboarding.updateBearer(input))
})
