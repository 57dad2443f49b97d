import {
  AuthAccessTokenType,
  type AuthEnvironmentScope,
  type AuthSessionState,
  type ServerAuthDescriptor
} from "@quarnix/contracts/environment/authorization"
import { EnvironmentHttpConflictError } from "@quarnix/contracts/environment/environmentConnectHttp"
import { EnvironmentHttpApi } from "@quarnix/contracts/environment/environmentHttp"
import {
  EnvironmentAuthenticatedAuth,
  EnvironmentAuthenticatedPrincipal
} from "@quarnix/contracts/environment/environmentHttpAuth"
import {
  EnvironmentAuthInvalidError,
  EnvironmentInternalError,
  EnvironmentOperationForbiddenError,
  EnvironmentRequestInvalidError,
  EnvironmentResourceNotFoundError,
  EnvironmentScopeRequiredError
} from "@quarnix/contracts/environment/environmentHttpErrors"
import { PullRequestUnavailableError } from "@quarnix/contracts/sourceControl/pullRequestActions"
import * as DateTime from "effect/DateTime"
import * as Effect from "effect/Effect"
import * as HttpApiBuilder from "effect/http-api/HttpApiBuilder"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as Layer from "effect/Layer"
import { randomUUID } from "node:crypto"
import { bearerToken } from "../http/bearerToken.ts"
import { type ClientSession, describeSession, readScopes, TOKEN_LIFE_MS } from "./access.ts"
import { plainSnapshot } from "./blocks/plainReplies.ts"
import type { Computer } from "./computer.ts"
import { threadPage } from "./orchestration/threadPages.ts"
import { refusing } from "./refusal.ts"

export const AUTH: ServerAuthDescriptor = {
  policy: "remote-reachable",
  bootstrapMethods: ["one-time-token"],
  sessionMethods: ["bearer-access-token"],
  sessionCookieName: "veskora_session"
}

const traceId = () => randomUUID()

const sessionOfRequest = (computer: Computer) =>
  Effect.gen(function* () {
    const { headers } = yield* HttpServerRequest.HttpServerRequest
    if (headers["authorization"] === undefined) {
      return yield* new EnvironmentAuthInvalidError({ reason: "missing_credential", traceId: traceId() })
    }
    const session = computer.access.sessionByToken(bearerToken(headers))
    if (session === undefined) {
      return yield* new EnvironmentAuthInvalidError({ reason: "invalid_credential", traceId: traceId() })
    }
    return session
  })

const authLayer = (computer: Computer) =>
  Layer.succeed(EnvironmentAuthenticatedAuth, (answer) =>
    Effect.flatMap(sessionOfRequest(computer), (session) =>
      Effect.provideService(answer, EnvironmentAuthenticatedPrincipal, {
        sessionId: session.id,
        subject: session.client.label ?? "client",
        scopes: session.scopes,
        method: "bearer-access-token"
      })
    )
  )

const need = (requiredScope: AuthEnvironmentScope) =>
  Effect.flatMap(EnvironmentAuthenticatedPrincipal, (caller) =>
    caller.scopes.includes(requiredScope)
      ? Effect.succeed(caller)
      : Effect.fail(new EnvironmentScopeRequiredError({ requiredScope, traceId: traceId() }))
  )

const metadata = (computer: Computer) =>
  HttpApiBuilder.group(EnvironmentHttpApi, "metadata", (handlers) =>
    handlers.handleAll({ descriptor: () => Effect.sync(() => computer.descriptor) })
  )

const sessionState = ({ scopes, expiresAt }: ClientSession): AuthSessionState => ({
  authenticated: true,
  auth: AUTH,
  scopes,
  sessionMethod: "bearer-access-token",
  expiresAt: DateTime.makeUnsafe(expiresAt)
})

const auth = (computer: Computer) => {
  const { access, connections } = computer

  const isConnected = (id: string) => connections.all.some(({ session }) => session.id === id)

  /** A revoked client also loses the connection that it has. */
  const revoke = (ids: ReadonlyArray<string>) =>
    Effect.gen(function* () {
      const revoked = ids.filter((id) => access.revokeSession(id))
      yield* connections.drop(({ session }) => revoked.includes(session.id))
      return revoked.length
    })

  return HttpApiBuilder.group(EnvironmentHttpApi, "auth", (handlers) =>
    handlers.handleAll({
      session: () =>
        sessionOfRequest(computer).pipe(
          Effect.map(sessionState),
          Effect.catchTag("EnvironmentAuthInvalidError", () =>
            Effect.succeed({ authenticated: false, auth: AUTH })
          )
        ),
      // A page from another origin could not keep the cookie. Nothing that uses this computer asks for one.
      browserSession: () =>
        Effect.fail(
          new EnvironmentInternalError({ reason: "browser_session_issuance_failed", traceId: traceId() })
        ),
      token: ({ payload }) =>
        Effect.gen(function* () {
          const wanted = payload.scope === undefined ? undefined : readScopes(payload.scope)
          if (wanted === null) {
            return yield* new EnvironmentRequestInvalidError({ reason: "invalid_scope", traceId: traceId() })
          }
          const paired = access.pair(payload.subject_token, wanted, {
            deviceType: payload.client_device_type ?? "unknown",
            ...(payload.client_label === undefined ? {} : { label: payload.client_label }),
            ...(payload.client_os === undefined ? {} : { os: payload.client_os })
          })
          if (paired === null) {
            return yield* new EnvironmentAuthInvalidError({
              reason: "invalid_credential",
              traceId: traceId()
            })
          }
          if (paired === "scope_not_granted") {
            return yield* new EnvironmentRequestInvalidError({ reason: paired, traceId: traceId() })
          }
          return {
            access_token: paired.token,
            issued_token_type: AuthAccessTokenType,
            token_type: "Bearer",
            expires_in: TOKEN_LIFE_MS / 1000,
            scope: paired.session.scopes.join(" ")
          } as const
        }),
      webSocketTicket: () =>
        Effect.gen(function* () {
          const { sessionId } = yield* EnvironmentAuthenticatedPrincipal
          const { secret, expiresAt } = access.issueTicket(sessionId)
          return { ticket: secret, expiresAt: DateTime.makeUnsafe(expiresAt) }
        }),
      pairingCredential: ({ payload }) =>
        Effect.gen(function* () {
          const { scopes } = yield* need("access:write")
          if (payload.scopes?.some((scope) => !scopes.includes(scope))) {
            return yield* new EnvironmentRequestInvalidError({
              reason: "scope_not_granted",
              traceId: traceId()
            })
          }
          const { id, secret, expiresAt } = access.issuePairing(payload.label, payload.scopes)
          return {
            id,
            credential: secret,
            ...(payload.label === undefined ? {} : { label: payload.label }),
            expiresAt: DateTime.makeUnsafe(expiresAt)
          }
        }),
      pairingLinks: () => Effect.map(need("access:read"), () => access.pairingLinks()),
      revokePairingLink: ({ payload }) =>
        Effect.map(need("access:write"), () => ({ revoked: access.revokePairing(payload.id) })),
      clients: () =>
        Effect.map(need("access:read"), ({ sessionId }) =>
          access
            .sessions()
            .map((session) => describeSession(session, isConnected(session.id), session.id === sessionId))
        ),
      revokeClient: ({ payload }) =>
        Effect.gen(function* () {
          const { sessionId } = yield* need("access:write")
          if (payload.sessionId === sessionId) {
            return yield* new EnvironmentOperationForbiddenError({
              reason: "current_session_revoke_not_allowed",
              traceId: traceId()
            })
          }
          return { revoked: (yield* revoke([payload.sessionId])) > 0 }
        }),
      revokeOtherClients: () =>
        Effect.gen(function* () {
          const { sessionId } = yield* need("access:write")
          const others = access.sessions().flatMap(({ id }) => (id === sessionId ? [] : [id]))
          return { revokedCount: yield* revoke(others) }
        })
    })
  )
}

const orchestrationRoutes = (computer: Computer) => {
  const { devices, orchestration, speech } = computer
  return HttpApiBuilder.group(EnvironmentHttpApi, "orchestration", (handlers) =>
    handlers.handleAll({
      snapshot: () =>
        Effect.map(need("orchestration:read"), () => speech.said(orchestration.wholeSnapshot())),
      shellSnapshot: () =>
        Effect.map(need("orchestration:read"), () => speech.said(orchestration.shellSnapshot())),
      threadSnapshot: ({ params, query }) =>
        Effect.gen(function* () {
          const { sessionId } = yield* need("orchestration:read")
          const window = computer.kind.marksAndPages ? query : {}
          const snapshot = threadPage(orchestration, params.threadId, window)
          if (snapshot !== undefined) {
            return speech.said(devices.drawsCards(sessionId) ? snapshot : plainSnapshot(snapshot))
          }
          return yield* new EnvironmentResourceNotFoundError({
            reason: "thread_not_found",
            traceId: traceId()
          })
        }),
      dispatch: ({ payload }) =>
        Effect.andThen(
          need("orchestration:operate"),
          refusing(
            () => computer.dispatch(speech.heard(payload)),
            () => new EnvironmentRequestInvalidError({ reason: "invalid_command", traceId: traceId() })
          )
        )
    })
  )
}

const notLinked = () =>
  Effect.fail(new EnvironmentHttpConflictError({ message: "这台电脑没有连接云端账号。" }))

/** Cases are folders without version control, and no cloud account is linked. */
const absent = [
  HttpApiBuilder.group(EnvironmentHttpApi, "pullRequests", (handlers) =>
    handlers.handleAll({
      diff: () => Effect.fail(new PullRequestUnavailableError({ reason: "provider-unsupported" }))
    })
  ),
  HttpApiBuilder.group(EnvironmentHttpApi, "connect", (handlers) =>
    handlers.handleAll({
      linkProof: notLinked,
      relayConfig: notLinked,
      linkState: () =>
        Effect.succeed({
          linked: false,
          cloudUserId: null,
          relayUrl: null,
          relayIssuer: null,
          publishAgentActivity: false
        }),
      unlink: notLinked,
      preferences: notLinked,
      health: notLinked,
      mintCredential: notLinked,
      orvelMintCredential: notLinked
    })
  )
] as const

export const httpRoutes = (computer: Computer) =>
  HttpApiBuilder.layer(EnvironmentHttpApi).pipe(
    Layer.provide([metadata(computer), auth(computer), orchestrationRoutes(computer), ...absent]),
    Layer.provide(authLayer(computer))
  )
