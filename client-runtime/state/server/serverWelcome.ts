import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import type {
  ServerLifecycleStreamEvent,
  ServerLifecycleWelcomePayload
} from "@quarnix/contracts/server/serverLifecycle"
import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { EnvironmentSupervisor } from "../../connection/supervisor.ts"
import { subscribeDynamicWithSession } from "../../rpc/environmentRpc.ts"
import type { RpcSession } from "../../rpc/sessionFactory.ts"
import { forkFollower } from "../forkFollower.ts"

/** A server greets each session. The greeting means nothing to the next. */
interface EnvironmentServerWelcomeState {
  readonly currentSession: RpcSession | null
  readonly welcomeSession: RpcSession | null
  readonly welcome: ServerLifecycleWelcomePayload | null
}

export const resolveServerWelcomeState = (
  state: EnvironmentServerWelcomeState
): ServerLifecycleWelcomePayload | null =>
  state.currentSession === state.welcomeSession ? state.welcome : null

export const applyServerWelcomeEvent = (
  state: EnvironmentServerWelcomeState,
  session: RpcSession,
  event: ServerLifecycleStreamEvent
): EnvironmentServerWelcomeState =>
  event.type === "welcome" && session === state.currentSession
    ? { ...state, welcomeSession: session, welcome: event.payload }
    : state

export const makeEnvironmentServerWelcomeState = Effect.gen(function* () {
  const { session, target } = yield* EnvironmentSupervisor
  const currentSession = () => Option.getOrNull(SubscriptionRef.getUnsafe(session))
  const state = yield* SubscriptionRef.make<EnvironmentServerWelcomeState>({
    currentSession: currentSession(),
    welcomeSession: null,
    welcome: null
  })
  // The session is read in the same step as the state is written: nothing can attach to one that has ended.
  const update = (change: (current: EnvironmentServerWelcomeState) => EnvironmentServerWelcomeState) =>
    SubscriptionRef.update(state, (current) => change({ ...current, currentSession: currentSession() }))

  yield* SubscriptionRef.changes(session).pipe(
    Stream.runForEach(() => update((current) => current)),
    Effect.forkScoped
  )
  yield* subscribeDynamicWithSession(WS_METHODS.subscribeServerLifecycle, (starting) =>
    Effect.as(
      update((current) =>
        starting === current.currentSession
          ? { ...current, welcomeSession: starting, welcome: null }
          : current
      ),
      {}
    )
  ).pipe(
    Stream.runForEach(([from, event]) => update((current) => applyServerWelcomeEvent(current, from, event))),
    forkFollower(
      logWarningOf({ environmentId: target.environmentId })("Stopped following the server's lifecycle.")
    )
  )
  return state
}).pipe(Effect.withSpan("EnvironmentServerWelcomeState.make"))
