import {
  directLayer,
  RemoteEnvironmentAuthorization
} from "@quarnix/client-runtime/authorization/remoteEnvironmentAuthorization"
import { ConnectionTransientError } from "@quarnix/client-runtime/connection/errors"
import { ConnectionReplacementLatch } from "@quarnix/client-runtime/connection/replacementLatch"
import { ClientPresentation } from "@quarnix/client-runtime/platform/capabilities"
import { clearRelayReplaced, isRelayReplaced } from "@quarnix/client-runtime/relay/closeReasons"
import { makeRelayAuthorization } from "@quarnix/client-runtime/relay/relayAuthorization"
import { relayedComputer } from "@quarnix/client-runtime/relay/relaySocketUrl"
import { makeRelayWebSocket } from "@quarnix/client-runtime/relay/relayWebSocket"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Socket from "effect/socket/Socket"
import { loadRelayPairings, relayPairingOf } from "../../persistence/connections/relayPairings"
import { relayHost } from "./relayHost"

const pairingOf = (environmentId: EnvironmentId) =>
  loadRelayPairings.pipe(
    Effect.map((pairings) => pairings.get(environmentId) ?? null),
    Effect.mapError(
      ({ message }) => new ConnectionTransientError({ reason: "remote-unavailable", detail: message })
    )
  )

/** Reaches computers over the relay if they were paired for it, and all others at their own address. */
export const relayAuthorizationLayer = Layer.effect(
  RemoteEnvironmentAuthorization,
  Effect.gen(function* () {
    const direct = yield* RemoteEnvironmentAuthorization
    const { metadata } = yield* ClientPresentation
    // Read at once, and not only by the first connection: other parts of the app ask for the pairings too.
    yield* Effect.ignore(loadRelayPairings)
    return makeRelayAuthorization(direct, pairingOf, metadata)
  })
).pipe(Layer.provide(directLayer))

export const relaySocketsLayer = Layer.effect(
  Socket.WebSocketConstructor,
  Effect.map(Socket.WebSocketConstructor, (openDirectly) => (url, options) => {
    const environmentId = relayedComputer(url)
    const pairing = environmentId && relayPairingOf(environmentId)
    return pairing ? makeRelayWebSocket(pairing, relayHost) : openDirectly(url, options)
  })
)

export const replacementLatchLayer = Layer.succeed(ConnectionReplacementLatch, {
  isReplaced: (environmentId) => Effect.sync(() => isRelayReplaced(environmentId)),
  clearReplaced: (environmentId) => Effect.sync(() => clearRelayReplaced(environmentId))
})
