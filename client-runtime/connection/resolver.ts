import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import { environmentSocketUrl } from "../authorization/environmentSocketUrl.ts"
import {
  type RemoteEnvironmentAccess,
  RemoteEnvironmentAuthorization
} from "../authorization/remoteEnvironmentAuthorization.ts"
import {
  ClientPresentation,
  PrimaryEnvironmentAuth,
  SshEnvironmentGateway
} from "../platform/capabilities.ts"
import { withRelayClientTracing } from "../relay/relayTracer.ts"
import { ConnectionCredentialStore } from "./credentialStore.ts"
import { credentialMissingError, environmentMismatchError, profileMissingError } from "./errorMapping.ts"
import { ConnectionBlockedError, type ConnectionError } from "./errors.ts"
import type { PreparedConnection } from "./preparedConnection.ts"
import { ConnectionProfileStore } from "./profileStore.ts"
import type { ConnectionCatalogEntry } from "./registrations.ts"
import {
  type BearerConnectionTarget,
  type ConnectionProfile,
  type ConnectionTarget,
  type PrimaryConnectionTarget,
  type RelayConnectionTarget,
  SshConnectionProfile,
  type SshConnectionTarget
} from "./targets.ts"

/** Turns what is saved about a computer into all that one connection attempt needs. */
export class ConnectionResolver extends Context.Service<
  ConnectionResolver,
  { readonly prepare: (entry: ConnectionCatalogEntry) => Effect.Effect<PreparedConnection, ConnectionError> }
>()("@quarnix/client-runtime/connection/resolver/ConnectionResolver") {}

const preparedFrom = (target: ConnectionTarget) => (access: RemoteEnvironmentAccess) => ({
  ...access,
  target
})

/** The saved profile of the target, provided that it is of the right kind and of the same computer. */
const profileOf = <Tag extends ConnectionProfile["_tag"]>(
  target: BearerConnectionTarget | SshConnectionTarget,
  profile: ConnectionProfile | undefined,
  tag: Tag,
  kind: string
): Effect.Effect<Extract<ConnectionProfile, { readonly _tag: Tag }>, ConnectionBlockedError> => {
  if (profile === undefined) return Effect.fail(profileMissingError(target.connectionId))
  if (profile._tag !== tag) {
    return Effect.fail(
      new ConnectionBlockedError({
        reason: "configuration",
        detail: `Connection profile ${target.connectionId} is not ${kind} connection.`
      })
    )
  }
  return profile.environmentId === target.environmentId
    ? Effect.succeed(profile as Extract<ConnectionProfile, { readonly _tag: Tag }>)
    : Effect.fail(environmentMismatchError({ expected: target.environmentId, actual: profile.environmentId }))
}

export const make = Effect.gen(function* () {
  const primary = yield* PrimaryEnvironmentAuth
  const presentation = yield* ClientPresentation
  const ssh = yield* SshEnvironmentGateway
  const credentials = yield* ConnectionCredentialStore
  const profiles = yield* ConnectionProfileStore
  const authorization = yield* RemoteEnvironmentAuthorization

  const preparePrimary = Effect.fn("clientRuntime.connection.broker.primary")(function* (
    target: PrimaryConnectionTarget
  ) {
    const { environmentId, httpBaseUrl, label, wsBaseUrl } = target
    const token = yield* primary.bearerToken
    if (Option.isSome(token)) {
      return yield* authorization
        .authorizeBearer({
          expectedEnvironmentId: environmentId,
          httpBaseUrl,
          wsBaseUrl,
          bearerToken: token.value,
          connectionMethod: "direct"
        })
        .pipe(Effect.map(preparedFrom(target)))
    }
    const socketUrl = environmentSocketUrl(wsBaseUrl, {
      metadata: presentation.metadata,
      connectionMethod: "direct"
    })
    return { environmentId, label, httpBaseUrl, socketUrl, httpAuthorization: null, target }
  })

  const prepareBearer = Effect.fn("clientRuntime.connection.broker.bearer")(function* (
    target: BearerConnectionTarget,
    saved: ConnectionProfile | undefined
  ) {
    const profile = yield* profileOf(target, saved, "BearerConnectionProfile", "a bearer")
    const credential = yield* credentials.get(target.connectionId)
    if (Option.isNone(credential)) return yield* credentialMissingError(target.connectionId)
    return yield* authorization
      .authorizeBearer({
        expectedEnvironmentId: target.environmentId,
        httpBaseUrl: profile.httpBaseUrl,
        wsBaseUrl: profile.wsBaseUrl,
        bearerToken: credential.value.token,
        connectionMethod: "direct"
      })
      .pipe(Effect.map(preparedFrom(target)))
  })

  const prepareRelay = Effect.fn("clientRuntime.connection.broker.relay")((target: RelayConnectionTarget) =>
    Effect.map(
      authorization.authorizeDpop({ expectedEnvironmentId: target.environmentId }),
      preparedFrom(target)
    )
  )

  const prepareSsh = Effect.fn("clientRuntime.connection.broker.ssh")(function* (
    target: SshConnectionTarget,
    saved: ConnectionProfile | undefined
  ) {
    const { connectionId, environmentId } = target
    const profile = yield* profileOf(target, saved, "SshConnectionProfile", "an SSH")
    const { bearerToken, bootstrap } = yield* ssh.prepare({
      connectionId,
      expectedEnvironmentId: environmentId,
      target: profile.target
    })
    yield* profiles.put(SshConnectionProfile.make({ ...profile, target: bootstrap.target }))
    return yield* authorization
      .authorizeBearer({
        expectedEnvironmentId: environmentId,
        httpBaseUrl: bootstrap.httpBaseUrl,
        wsBaseUrl: bootstrap.wsBaseUrl,
        bearerToken,
        connectionMethod: "ssh"
      })
      .pipe(Effect.map(preparedFrom(target)))
  })

  return ConnectionResolver.of({
    prepare: Effect.fn("clientRuntime.connection.broker.prepare")(function* (entry): Effect.fn.Return<
      PreparedConnection,
      ConnectionError
    > {
      const { profile, target } = entry
      yield* Effect.annotateCurrentSpan({
        "connection.environment.id": target.environmentId,
        "connection.target.kind": target._tag
      })
      switch (target._tag) {
        case "PrimaryConnectionTarget":
          return yield* preparePrimary(target)
        case "BearerConnectionTarget":
          return yield* prepareBearer(target, profile)
        case "RelayConnectionTarget":
          return yield* withRelayClientTracing(prepareRelay(target))
        case "SshConnectionTarget":
          return yield* prepareSsh(target, profile)
      }
    })
  })
})

export const layer = Layer.effect(ConnectionResolver, make)
