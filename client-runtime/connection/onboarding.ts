import type { DesktopSshEnvironmentTarget } from "@quarnix/contracts/desktop/sshEnvironmentTarget"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as HttpClient from "effect/http/HttpClient"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { deriveWsBaseUrl, normalizeHttpBaseUrl } from "../authorization/endpointUrls.ts"
import {
  bootstrapRemoteBearerSession,
  fetchRemoteEnvironmentDescriptor
} from "../authorization/remoteRequests.ts"
import { ClientPresentation, SshEnvironmentGateway } from "../platform/capabilities.ts"
import type { ConnectionPersistenceError } from "../platform/persistence.ts"
import { ConnectionCredentialStore } from "./credentialStore.ts"
import { mapRemoteEnvironmentError } from "./errorMapping.ts"
import { ConnectionBlockedError, type ConnectionError, ConnectionTransientError } from "./errors.ts"
import { type RemotePairingInput, resolveRemotePairingTarget } from "./pairingTarget.ts"
import { connectionCatalogDisplayUrl } from "./presentation.ts"
import {
  BearerConnectionRegistration,
  type ConnectionCatalogEntry,
  SshConnectionRegistration
} from "./registrations.ts"
import { EnvironmentRegistry } from "./registry.ts"
import {
  BearerConnectionCredential,
  BearerConnectionProfile,
  BearerConnectionTarget,
  type ConnectionCredential,
  SshConnectionProfile,
  SshConnectionTarget
} from "./targets.ts"

interface SshRegistrationInput {
  readonly target: DesktopSshEnvironmentTarget
  readonly label?: string
}

export interface BearerConnectionUpdateInput {
  readonly environmentId: EnvironmentId
  readonly label: string
  readonly httpBaseUrl: string
}

const refuse = (detail: string) => new ConnectionBlockedError({ reason: "configuration", detail })

/** Turns an error that is thrown into one with a sentence for the user. */
const parsing = <A>(parse: () => A, otherwise: string) =>
  Effect.try({ try: parse, catch: (thrown) => refuse(thrown instanceof Error ? thrown.message : otherwise) })

export const bearerRegistration = (options: {
  readonly environmentId: EnvironmentId
  readonly label: string
  readonly connectionId: string
  readonly httpBaseUrl: string
  readonly wsBaseUrl: string
  readonly credential: BearerConnectionCredential
}) => {
  const { connectionId, credential, environmentId, httpBaseUrl, label, wsBaseUrl } = options
  return BearerConnectionRegistration.make({
    target: BearerConnectionTarget.make({ environmentId, label, connectionId }),
    profile: BearerConnectionProfile.make({ connectionId, environmentId, label, httpBaseUrl, wsBaseUrl }),
    credential
  })
}

/** The computer is asked who it is before the token is spent: a wrong address costs no new pairing link. */
export const preparePairingRegistration = Effect.fn(
  "clientRuntime.connection.onboarding.preparePairingRegistration"
)(
  function* (input: RemotePairingInput) {
    const { metadata, scopes } = yield* ClientPresentation
    const { credential, httpBaseUrl, wsBaseUrl } = yield* parsing(
      () => resolveRemotePairingTarget(input),
      "The pairing details are invalid."
    )
    const descriptor = yield* fetchRemoteEnvironmentDescriptor({ httpBaseUrl })
    const { access_token } = yield* bootstrapRemoteBearerSession({
      httpBaseUrl,
      credential,
      scopes,
      clientMetadata: metadata
    })
    const { environmentId, label } = descriptor
    return bearerRegistration({
      environmentId,
      label,
      connectionId: `bearer:${environmentId}`,
      httpBaseUrl,
      wsBaseUrl,
      credential: BearerConnectionCredential.make({ token: access_token })
    })
  },
  Effect.mapError((error) =>
    error._tag === "ConnectionBlockedError" ? error : mapRemoteEnvironmentError(error)
  )
)

const prepareBearerConnectionUpdate = Effect.fn(
  "clientRuntime.connection.onboarding.prepareBearerConnectionUpdate"
)(function* (options: {
  readonly input: BearerConnectionUpdateInput
  readonly entry: ConnectionCatalogEntry | undefined
  readonly credential: ConnectionCredential | undefined
}) {
  const { credential, entry, input } = options
  if (entry?.target._tag !== "BearerConnectionTarget" || entry.profile?._tag !== "BearerConnectionProfile") {
    return yield* refuse("Only saved bearer environments can be edited.")
  }
  if (credential === undefined) {
    return yield* new ConnectionBlockedError({
      reason: "authentication",
      detail: "The saved bearer credential is unavailable."
    })
  }
  const label = input.label.trim()
  if (label === "") return yield* refuse("Environment label cannot be empty.")
  const httpBaseUrl = yield* parsing(
    () => normalizeHttpBaseUrl(input.httpBaseUrl),
    "The environment URL is invalid."
  )
  return bearerRegistration({
    environmentId: input.environmentId,
    label,
    connectionId: entry.target.connectionId,
    httpBaseUrl,
    wsBaseUrl: deriveWsBaseUrl(httpBaseUrl),
    credential
  })
})

/** A mistyped address must not take the place of one that works: the computer itself has to answer there. */
const confirmAddress = Effect.fn("clientRuntime.connection.onboarding.confirmAddress")(function* (
  httpBaseUrl: string,
  environmentId: EnvironmentId
) {
  const found = yield* Effect.mapError(
    fetchRemoteEnvironmentDescriptor({ httpBaseUrl }),
    () =>
      new ConnectionTransientError({
        reason: "endpoint-unavailable",
        detail: "新地址连不上电脑，请确认地址正确、电脑已打开梧岚。原来的地址仍然保留。"
      })
  )
  if (found.environmentId !== environmentId) {
    return yield* refuse("新地址属于另一台电脑。原来的地址仍然保留。")
  }
})

const prepareSshRegistration = Effect.fn("clientRuntime.connection.onboarding.prepareSshRegistration")(
  function* (input: SshRegistrationInput) {
    const gateway = yield* SshEnvironmentGateway
    const { bootstrap, environmentId, label: reported } = yield* gateway.provision(input.target)
    const connectionId = `ssh:${environmentId}`
    const label = input.label?.trim() || reported || bootstrap.target.alias
    return SshConnectionRegistration.make({
      target: SshConnectionTarget.make({ environmentId, label, connectionId }),
      profile: SshConnectionProfile.make({ connectionId, environmentId, label, target: bootstrap.target })
    })
  }
)

type OnboardingError = ConnectionError | ConnectionPersistenceError

/** Turns what the user gives into a saved computer. */
export class ConnectionOnboarding extends Context.Service<
  ConnectionOnboarding,
  {
    readonly registerPairing: (input: RemotePairingInput) => Effect.Effect<EnvironmentId, OnboardingError>
    readonly registerSsh: (input: SshRegistrationInput) => Effect.Effect<EnvironmentId, OnboardingError>
    readonly updateBearer: (input: BearerConnectionUpdateInput) => Effect.Effect<void, OnboardingError>
  }
>()("@quarnix/client-runtime/connection/onboarding/ConnectionOnboarding") {}

export const make = Effect.gen(function* () {
  const registry = yield* EnvironmentRegistry
  const credentials = yield* ConnectionCredentialStore
  const services = yield* Effect.context<ClientPresentation | HttpClient.HttpClient | SshEnvironmentGateway>()

  const entryOf = (environmentId: EnvironmentId) =>
    SubscriptionRef.getUnsafe(registry.entries).get(environmentId)
  const isAddressOf = (environmentId: EnvironmentId, httpBaseUrl: string) => {
    const entry = entryOf(environmentId)
    const saved = entry && connectionCatalogDisplayUrl(entry)
    return saved ? normalizeHttpBaseUrl(saved) === httpBaseUrl : false
  }
  const prepareUpdate = Effect.fnUntraced(function* (input: BearerConnectionUpdateInput) {
    const entry = entryOf(input.environmentId)
    const credential =
      entry?.target._tag === "BearerConnectionTarget"
        ? yield* credentials.get(entry.target.connectionId)
        : Option.none()
    return yield* prepareBearerConnectionUpdate({
      input,
      entry,
      credential: Option.getOrUndefined(credential)
    })
  })

  return ConnectionOnboarding.of({
    registerPairing: Effect.fn("clientRuntime.connection.onboarding.registerPairingConnection")(function* (
      input
    ) {
      const registration = yield* preparePairingRegistration(input)
      yield* registry.register(registration)
      return registration.target.environmentId
    }, Effect.provideContext(services)),
    registerSsh: Effect.fn("clientRuntime.connection.onboarding.registerSshConnection")(function* (input) {
      const registration = yield* prepareSshRegistration(input)
      yield* registry.register(registration)
      return registration.target.environmentId
    }, Effect.provideContext(services)),
    updateBearer: Effect.fn("clientRuntime.connection.onboarding.updateBearerConnection")(function* (input) {
      const { httpBaseUrl } = (yield* prepareUpdate(input)).profile
      if (!isAddressOf(input.environmentId, httpBaseUrl)) {
        yield* confirmAddress(httpBaseUrl, input.environmentId)
      }
      // The update is prepared again: meanwhile the computer may have been removed, or paired anew.
      yield* registry.register(yield* prepareUpdate(input))
    }, Effect.provideContext(services))
  })
})

export const layer = Layer.effect(ConnectionOnboarding, make)
