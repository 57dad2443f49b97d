import { RemoteEnvironmentAuthorization } from "@quarnix/client-runtime/authorization/remoteEnvironmentAuthorization"
import { ConnectionBlockedError } from "@quarnix/client-runtime/connection/errors"
import {
  type BearerConnectionUpdateInput,
  ConnectionOnboarding,
  preparePairingRegistration
} from "@quarnix/client-runtime/connection/onboarding"
import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { createRuntimeCommand } from "@quarnix/client-runtime/state/commands"
import { createAtomCommandScheduler } from "@quarnix/client-runtime/state/commandScheduler"
import * as Effect from "effect/Effect"
import { removeDeviceRegistration } from "../account/deviceRegistrationTable"
import { connectionAtomRuntime } from "../connection/runtime/connectionRuntime"
import { type PairingPublicKeyInvalidError, parsePairingUrl } from "./pairingLink"

/** Pairs the computer that a link names, and connects it. Its id answers. */
export const connectPairing = Effect.fn("mobile.connection.connectPairing")(function* (pairingUrl: string) {
  yield* Effect.try({
    try: () => parsePairingUrl(pairingUrl),
    catch: (error) =>
      new ConnectionBlockedError({
        reason: "configuration",
        detail: (error as PairingPublicKeyInvalidError).message
      })
  })
  const registration = yield* preparePairingRegistration({ pairingUrl })
  const { environmentId } = registration.target
  // A computer that is paired anew may be a new installation: it learns of this phone again, and what was allowed
  // before does not count.
  yield* removeDeviceRegistration(environmentId)
  const { invalidate } = yield* RemoteEnvironmentAuthorization
  if (invalidate !== undefined) yield* invalidate(environmentId)
  const registry = yield* EnvironmentRegistry
  yield* registry.register(registration)
  return environmentId
})

const scheduler = createAtomCommandScheduler()

/** A link serves once: whoever presses twice gets the same computer. */
export const connectPairingUrl = createRuntimeCommand(connectionAtomRuntime, {
  label: "mobile:connection:connect-pairing-url",
  scheduler,
  concurrency: { mode: "singleFlight", key: (pairingUrl: string) => pairingUrl },
  execute: connectPairing
})

export const updateBearerConnection = createRuntimeCommand(connectionAtomRuntime, {
  label: "mobile:connection:update-bearer",
  scheduler,
  concurrency: { mode: "serial", key: ({ environmentId }: BearerConnectionUpdateInput) => environmentId },
  execute: (input: BearerConnectionUpdateInput) =>
    Effect.flatMap(ConnectionOnboarding, (onboarding) => onboarding.updateBearer(input))
})
