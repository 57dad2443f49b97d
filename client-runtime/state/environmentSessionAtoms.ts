import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Effect from "effect/Effect"
import type * as HttpClient from "effect/http/HttpClient"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { environmentEndpointUrl } from "../authorization/endpointUrls.ts"
import { EnvironmentSupervisor } from "../connection/supervisor.ts"
import type { RpcSession } from "../rpc/sessionFactory.ts"
import { type ConnectionRuntime, followStreamInEnvironment } from "./environmentCells.ts"
import {
  type EnvironmentHttpAccess,
  environmentHttpAuthority,
  executeAuthenticatedEnvironmentHttpRequest,
  runsThroughRelay
} from "./environmentHttp.ts"
import { freshFor } from "./freshness.ts"

const SESSION_STATE_FRESH_MS = 30_000
const SESSION_STATE_IDLE_MS = 300_000

/** Whether a computer still knows this phone, and what it lets it do. */
const fetchEnvironmentSessionState = Effect.fn("clientRuntime.state.fetchEnvironmentSessionState")(
  (input: EnvironmentHttpAccess) =>
    executeAuthenticatedEnvironmentHttpRequest({
      ...input,
      method: "GET",
      url: (httpBaseUrl) => environmentEndpointUrl(httpBaseUrl, "/api/auth/session"),
      request: ({ client, headers }) => client.auth.session({ headers }),
      isUnauthorizedResponse: ({ authenticated }) => !authenticated
    })
)

const initialConfig = (session: Option.Option<RpcSession>): Effect.Effect<ServerConfig | null> =>
  Option.isNone(session)
    ? Effect.succeed(null)
    : session.value.initialConfig.pipe(
        Effect.catch((error) =>
          Effect.as(logWarningOf()("Could not load the initial environment configuration.")(error), null)
        )
      )

/** What each computer's present session knows. All of it is gone while the computer is not connected. */
export const createEnvironmentSessionAtoms = <R, ER>(
  runtime: ConnectionRuntime<R | HttpClient.HttpClient, ER>
) => {
  const initialConfigAtom = Atom.family((environmentId: EnvironmentId) =>
    runtime.atom(
      () =>
        followStreamInEnvironment(
          environmentId,
          Stream.unwrap(
            Effect.map(EnvironmentSupervisor, ({ session }) =>
              Stream.mapEffect(SubscriptionRef.changes(session), initialConfig)
            )
          )
        ),
      { initialValue: null }
    )
  )
  const preparedConnectionAtom = Atom.family((environmentId: EnvironmentId) =>
    runtime.atom(
      () =>
        followStreamInEnvironment(
          environmentId,
          Stream.unwrap(
            Effect.map(EnvironmentSupervisor, ({ prepared }) =>
              Stream.map(SubscriptionRef.changes(prepared), Option.getOrNull)
            )
          )
        ),
      { initialValue: null }
    )
  )
  const preparedConnectionValueAtom = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get) => AsyncResult.getOrElse(get(preparedConnectionAtom(environmentId)), () => null)).pipe(
      Atom.withLabel(`environment-prepared-connection:${environmentId}`)
    )
  )
  const sessionStateAtom = Atom.family((environmentId: EnvironmentId) =>
    runtime
      .atom((get) => {
        const prepared = get(preparedConnectionValueAtom(environmentId))
        return Effect.suspend(() =>
          prepared === null || runsThroughRelay(prepared)
            ? Effect.never
            : Effect.flatMap(environmentHttpAuthority, (authority) =>
                fetchEnvironmentSessionState({ ...authority, prepared })
              )
        )
      })
      .pipe(
        Atom.setIdleTTL(SESSION_STATE_IDLE_MS),
        freshFor(SESSION_STATE_FRESH_MS),
        Atom.withLabel(`environment-session-state:${environmentId}`)
      )
  )
  return {
    initialConfigAtom,
    initialConfigValueAtom: Atom.family((environmentId: EnvironmentId) =>
      Atom.make((get) => AsyncResult.getOrElse(get(initialConfigAtom(environmentId)), () => null)).pipe(
        Atom.withLabel(`environment-config-value:${environmentId}`)
      )
    ),
    preparedConnectionAtom,
    preparedConnectionValueAtom,
    sessionStateAtom,
    sessionStateValueAtom: Atom.family((environmentId: EnvironmentId) =>
      Atom.make((get) => AsyncResult.getOrElse(get(sessionStateAtom(environmentId)), () => null)).pipe(
        Atom.withLabel(`environment-session-state-value:${environmentId}`)
      )
    )
  }
}
