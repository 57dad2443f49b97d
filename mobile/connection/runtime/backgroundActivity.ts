import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { EnvironmentRpcSubscriptionObserver, request } from "@quarnix/client-runtime/rpc/environmentRpc"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as DateTime from "effect/DateTime"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Queue from "effect/Queue"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { agentAwarenessDeviceId } from "../../persistence/agentAwarenessDeviceId"
import { appState } from "../../platform/device/appState"
import { noteContact } from "./contacts"
import {
  observeMobileBackgroundActivitySubscription,
  onRetainedMobileBackgroundScopesChange,
  retainedMobileBackgroundScopes
} from "./retainedScopes"

const REPORT_INTERVAL_MS = 25_000

/** How long a report counts. That is longer than the interval, so that a computer forgets the phone only when reports stop. */
const REPORT_TTL_MS = 45_000

/** How long one report may take: the next report to all computers waits for the slowest. */
const REPORT_LIMIT = "10 seconds"

/** How long to wait for further changes, so that a burst of them makes one report. */
const REQUEST_DEBOUNCE_MS = 250

export const mobileBackgroundActivityObserverLayer = Layer.succeed(EnvironmentRpcSubscriptionObserver, {
  observe: observeMobileBackgroundActivitySubscription
})

/** Tells every computer whether someone is looking, and at what. Best effort: the next report comes soon. */
export const mobileBackgroundActivityReporterLayer = Layer.effectDiscard(
  Effect.gen(function* () {
    const registry = yield* EnvironmentRegistry
    const clientId = yield* agentAwarenessDeviceId.pipe(
      Effect.map((id) => `mobile-${id}`),
      Effect.orElseSucceed(() => "ephemeral-mobile-client")
    )
    const requests = yield* Queue.sliding<void>(1)
    const ask = () => void Queue.offerUnsafe(requests, undefined)

    const reportTo = (environmentId: EnvironmentId, observedAt: DateTime.Utc) => {
      const state = appState.current()
      const visible = state === "active"
      return registry.run(
        environmentId,
        request(
          WS_METHODS.serverReportClientActivity,
          {
            environmentId,
            clientId,
            clientKind: "mobile",
            visible,
            focused: visible,
            recentlyInteracted: visible,
            appState: state,
            scopes: [{ type: "provider-status" }, ...retainedMobileBackgroundScopes(environmentId)],
            ttlMs: REPORT_TTL_MS,
            observedAt
          },
          REPORT_LIMIT
        )
      )
    }
    const report = Effect.gen(function* () {
      const now = yield* DateTime.now
      const environmentIds = (yield* SubscriptionRef.get(registry.entries)).keys()
      const tell = (id: EnvironmentId) =>
        reportTo(id, now).pipe(
          // An older computer, which does not know of these reports, answers with a defect.
          Effect.catchDefect(() => Effect.void),
          Effect.andThen(noteContact(id)),
          Effect.ignore
        )
      yield* Effect.forEach(environmentIds, tell, { concurrency: "unbounded", discard: true })
    }).pipe(Effect.withSpan("mobile.backgroundActivity.report"))

    for (const listen of [onRetainedMobileBackgroundScopesChange, appState.subscribe]) {
      yield* Effect.acquireRelease(
        Effect.sync(() => listen(ask)),
        (remove) => Effect.sync(remove)
      )
    }
    // A computer that has just been reached learns of the phone at once.
    yield* SubscriptionRef.changes(registry.entries).pipe(
      Stream.switchMap((entries) =>
        Stream.mergeAll(Array.from(entries.keys(), registry.stateChanges), { concurrency: "unbounded" })
      ),
      Stream.filter(({ phase }) => phase === "connected"),
      Stream.runForEach(() => Effect.sync(ask)),
      Effect.forkScoped
    )
    yield* Stream.fromQueue(requests).pipe(
      Stream.debounce(REQUEST_DEBOUNCE_MS),
      Stream.runForEach(() => report),
      Effect.forkScoped
    )
    yield* Effect.sync(ask).pipe(
      Effect.andThen(Effect.sleep(REPORT_INTERVAL_MS)),
      Effect.forever,
      Effect.forkScoped
    )
  })
)
