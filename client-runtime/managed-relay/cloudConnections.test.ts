import { assert, describe, it } from "@effect/vitest"
import * as Context from "effect/Context"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as Socket from "effect/socket/Socket"
import * as Stream from "effect/Stream"
import { RemoteEnvironmentAuthorization } from "../authorization/remoteEnvironmentAuthorization.ts"
import * as TokenStore from "../authorization/tokenStore.ts"
import { Connectivity } from "../connection/connectivity.ts"
import { ConnectionCredentialStore } from "../connection/credentialStore.ts"
import { ConnectionTransientError } from "../connection/errors.ts"
import { ConnectionProfileStore } from "../connection/profileStore.ts"
import { EnvironmentRegistry } from "../connection/registry.ts"
import { RelayConnectionTarget } from "../connection/targets.ts"
import { ConnectionWakeups } from "../connection/wakeups.ts"
import {
  ClientPresentation,
  PrimaryEnvironmentAuth,
  SshEnvironmentGateway
} from "../platform/capabilities.ts"
import { RelayDeviceIdentity } from "../platform/cloudCapabilities.ts"
import {
  ConnectionRegistrationStore,
  ConnectionTargetStore,
  EnvironmentCacheStore
} from "../platform/persistence.ts"
import { PlatformConnectionSource } from "../platform/source.ts"
import { makeCloud, OFFICE } from "./cloud.testing.ts"
import { layer, layerWithOptions } from "./cloudConnections.ts"
import { RelayEnvironmentDiscovery } from "./environmentDiscovery.ts"

/** A host that is signed in to the cloud and has saved one of its computers. */
const host = (onSocket: (url: string) => void) =>
  Layer.mergeAll(
    Layer.succeed(ConnectionTargetStore, {
      list: Effect.succeed([RelayConnectionTarget.make({ environmentId: OFFICE, label: "律所" })])
    }),
    Layer.mock(ConnectionRegistrationStore, {}),
    Layer.mock(ConnectionProfileStore, {}),
    Layer.mock(ConnectionCredentialStore, {}),
    Layer.mock(EnvironmentCacheStore, {}),
    Layer.mock(SshEnvironmentGateway, {}),
    Layer.succeed(Connectivity, { status: Effect.succeed("online" as const), changes: Stream.never }),
    Layer.succeed(ConnectionWakeups, { changes: Stream.never }),
    Layer.succeed(PlatformConnectionSource, { registrations: Stream.empty }),
    Layer.succeed(PrimaryEnvironmentAuth, { bearerToken: Effect.succeedNone }),
    Layer.succeed(ClientPresentation, { metadata: {}, scopes: ["orchestration:read"] }),
    Layer.succeed(RelayDeviceIdentity, { deviceId: Effect.succeedNone }),
    TokenStore.layer({
      get: () => Effect.succeedNone,
      put: () => Effect.void,
      remove: () => Effect.void
    }),
    Layer.succeed(Socket.WebSocketConstructor, (url) => {
      onSocket(url)
      return Object.assign(new EventTarget(), { close: () => {} }) as unknown as WebSocket
    }),
    makeCloud().relay()
  )

const away = Layer.mock(RemoteEnvironmentAuthorization, {
  authorizeDpop: () => new ConnectionTransientError({ reason: "network", detail: "away" })
})

describe("a computer of the cloud account", () => {
  it.effect.each([
    ["is reached with that account", layer, "for-DPoP office-1", true],
    ["is out of reach without the managed relay", layerWithOptions({}, false), "unsupported", false],
    ["is reached as the host says", layerWithOptions({}, true, away), "network", true],
    [
      "is reached as the host says, without the relay too",
      layerWithOptions({}, false, away),
      "network",
      false
    ]
  ] as const)("%s", ([, connections, expected, isDiscovered]) =>
    Effect.gen(function* () {
      const outcome = yield* Deferred.make<string | null | undefined>()
      const services = yield* Layer.build(
        Layer.provide(
          connections,
          host((url) =>
            Deferred.doneUnsafe(outcome, Effect.succeed(new URL(url).searchParams.get("wsTicket")))
          )
        )
      )
      yield* Context.get(services, EnvironmentRegistry)
        .stateChanges(OFFICE)
        .pipe(
          Stream.filter(({ lastFailure }) => lastFailure !== null),
          Stream.runForEach(({ lastFailure }) => Deferred.succeed(outcome, lastFailure?.reason)),
          Effect.forkScoped
        )
      assert.strictEqual(yield* Deferred.await(outcome), expected)
      assert.strictEqual(
        Option.isSome(Context.getOption(services as Context.Context<never>, RelayEnvironmentDiscovery)),
        isDiscovered
      )
    })
  )
})
