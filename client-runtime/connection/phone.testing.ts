import { AuthStandardClientScopes } from "@quarnix/contracts/environment/authorization"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Metric from "effect/Metric"
import * as Option from "effect/Option"
import * as PubSub from "effect/PubSub"
import * as Socket from "effect/socket/Socket"
import * as Stream from "effect/Stream"
import { directLayer } from "../authorization/remoteEnvironmentAuthorization.ts"
import { remoteHttpClientLayer } from "../authorization/remoteHttpClient.ts"
import {
  ClientPresentation,
  PrimaryEnvironmentAuth,
  SshEnvironmentGateway
} from "../platform/capabilities.ts"
import {
  EMPTY_CONNECTION_CATALOG_DOCUMENT,
  registerConnectionInCatalog
} from "../platform/connectionCatalog.ts"
import {
  ConnectionRegistrationStore,
  ConnectionTargetStore,
  EnvironmentCacheStore
} from "../platform/persistence.ts"
import { PlatformConnectionSource } from "../platform/source.ts"
import { layerWithOptions } from "./application.ts"
import type { ConnectionState } from "./connectionState.ts"
import { Connectivity } from "./connectivity.ts"
import { ConnectionCredentialStore } from "./credentialStore.ts"
import { ConnectionOnboarding } from "./onboarding.ts"
import { ConnectionProfileStore } from "./profileStore.ts"
import { EnvironmentRegistry } from "./registry.ts"
import { type ConnectionWakeup, ConnectionWakeups } from "./wakeups.ts"

const storesInMemory = () => {
  let document = EMPTY_CONNECTION_CATALOG_DOCUMENT
  const find = <A extends { readonly connectionId: string }>(list: ReadonlyArray<A>, id: string) =>
    Option.fromUndefinedOr(list.find(({ connectionId }) => connectionId === id))
  return Layer.mergeAll(
    Layer.succeed(ConnectionTargetStore, { list: Effect.sync(() => document.targets) }),
    Layer.mock(ConnectionRegistrationStore, {
      register: (registration) =>
        Effect.sync(() => void (document = registerConnectionInCatalog(document, registration)))
    }),
    Layer.mock(ConnectionProfileStore, { get: (id) => Effect.sync(() => find(document.profiles, id)) }),
    Layer.mock(ConnectionCredentialStore, {
      get: (id) =>
        Effect.sync(() => Option.map(find(document.credentials, id), ({ credential }) => credential))
    }),
    Layer.mock(EnvironmentCacheStore, {})
  )
}

/**
 * A phone with the whole connection graph and real sockets, but nothing of a device. What it has open and running is
 * counted. Its timers follow the clock of the test.
 */
export const startPhone = Effect.gen(function* () {
  const wakeups = yield* PubSub.unbounded<ConnectionWakeup>()
  const open = { sockets: 0, fibres: 0 }
  const device = Layer.mergeAll(
    storesInMemory(),
    remoteHttpClientLayer(globalThis.fetch),
    Layer.succeed(Connectivity, { status: Effect.succeed("online" as const), changes: Stream.never }),
    Layer.succeed(ConnectionWakeups, { changes: Stream.fromPubSub(wakeups) }),
    Layer.succeed(ClientPresentation, { metadata: { surface: "mobile" }, scopes: AuthStandardClientScopes }),
    Layer.succeed(PrimaryEnvironmentAuth, { bearerToken: Effect.succeedNone }),
    Layer.mock(SshEnvironmentGateway, {}),
    Layer.succeed(PlatformConnectionSource, { registrations: Stream.empty }),
    Layer.succeed(Socket.WebSocketConstructor, (url) => {
      const socket = new WebSocket(url)
      open.sockets++
      socket.addEventListener("close", () => void open.sockets--)
      return socket
    }),
    Layer.succeed(Metric.FiberRuntimeMetrics, {
      recordFiberStart: () => void open.fibres++,
      recordFiberEnd: () => void open.fibres--
    })
  )
  const services = yield* Layer.build(
    layerWithOptions({}).pipe(Layer.provideMerge(directLayer), Layer.provideMerge(device))
  )
  const registry = Context.get(services, EnvironmentRegistry)
  return {
    open,
    registry,
    pair: (pairingLink: string | null) =>
      Context.get(services, ConnectionOnboarding).registerPairing({ pairingUrl: pairingLink ?? "" }),
    wake: (kind: ConnectionWakeup) => PubSub.publish(wakeups, kind),
    /** Waits for a state that `isAsked` accepts. The present one counts too. */
    until: (id: EnvironmentId, isAsked: (state: ConnectionState) => boolean) =>
      registry
        .stateChanges(id)
        .pipe(Stream.filter(isAsked), Stream.runHead, Effect.flatMap(Effect.fromOption), Effect.orDie)
  }
})
