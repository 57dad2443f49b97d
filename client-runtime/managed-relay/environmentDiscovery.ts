import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { RelayEnvironmentStatusResponse } from "@quarnix/contracts/relay/environmentCredentials"
import type { RelayClientEnvironmentRecord } from "@quarnix/contracts/relay/environmentLinks"
import {
  RelayEnvironmentConnectScope,
  RelayEnvironmentStatusScope
} from "@quarnix/contracts/relay/relayAccess"
import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Semaphore from "effect/Semaphore"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { Connectivity } from "../connection/connectivity.ts"
import { ConnectionBlockedError, type ConnectionError } from "../connection/errors.ts"
import { ConnectionWakeups } from "../connection/wakeups.ts"
import { CloudSession } from "../platform/cloudCapabilities.ts"
import { ManagedRelayClient } from "./managedRelayClient.ts"
import { mapManagedRelayError } from "./relayErrorMapping.ts"

interface DiscoveredRelayEnvironment {
  readonly environment: RelayClientEnvironmentRecord
  readonly availability: "checking" | "online" | "offline" | "error"
  readonly status?: RelayEnvironmentStatusResponse
  readonly error?: ConnectionError
}

export interface RelayEnvironmentDiscoveryState {
  /** The computers in the order in which the relay lists them. */
  readonly environments: ReadonlyMap<EnvironmentId, DiscoveredRelayEnvironment>
  readonly refreshing: boolean
  readonly offline: boolean
  /** Why a whole refresh failed. If only one computer could not be checked, its own entry says why. */
  readonly error?: ConnectionError
}

const EMPTY_RELAY_ENVIRONMENT_DISCOVERY_STATE: RelayEnvironmentDiscoveryState = {
  environments: new Map(),
  refreshing: false,
  offline: false
}

/** Which computers the cloud account has, and whether they are online. */
export class RelayEnvironmentDiscovery extends Context.Service<
  RelayEnvironmentDiscovery,
  {
    readonly state: SubscriptionRef.SubscriptionRef<RelayEnvironmentDiscoveryState>
    readonly refresh: Effect.Effect<void>
  }
>()("@quarnix/client-runtime/relay/discovery/RelayEnvironmentDiscovery") {}

/** What is wrong with an answer about a computer, if anything is. */
const mismatchOf = (
  { endpoint, environmentId }: RelayClientEnvironmentRecord,
  status: RelayEnvironmentStatusResponse
): string | null => {
  if (status.environmentId !== environmentId) return "Relay returned status for a different environment."
  const isSameEndpoint =
    status.endpoint.httpBaseUrl === endpoint.httpBaseUrl &&
    status.endpoint.wsBaseUrl === endpoint.wsBaseUrl &&
    status.endpoint.providerKind === endpoint.providerKind
  if (!isSameEndpoint) return "Relay returned status for a different environment endpoint."
  return status.descriptor !== undefined && status.descriptor.environmentId !== environmentId
    ? "Relay returned a descriptor for a different environment."
    : null
}

const isSignedOut = (error: ConnectionError) =>
  error._tag === "ConnectionBlockedError" && error.reason === "authentication"

export const make = Effect.gen(function* () {
  const relay = yield* ManagedRelayClient
  const session = yield* CloudSession
  const connectivity = yield* Connectivity
  const wakeups = yield* ConnectionWakeups
  const scope = yield* Effect.scope
  const state = yield* SubscriptionRef.make(EMPTY_RELAY_ENVIRONMENT_DISCOVERY_STATE)
  const inTurn = (yield* Semaphore.make(1)).withPermits(1)

  let wasRequested = false
  /** Grows when the credentials change. Answers to requests with earlier credentials are ignored. */
  let generation = 0
  /** The last offline report of each computer, so that the same report is logged only once. */
  const offlineReports = new Map<EnvironmentId, string>()

  const update = (
    asked: number,
    change: (before: RelayEnvironmentDiscoveryState) => Partial<RelayEnvironmentDiscoveryState>
  ) =>
    SubscriptionRef.update(state, (before) =>
      asked === generation ? { ...before, ...change(before) } : before
    )

  const logOffline = ({ endpoint, environmentId, error, traceId }: RelayEnvironmentStatusResponse) => {
    const report = `${endpoint.httpBaseUrl}\n${error ?? ""}`
    if (offlineReports.get(environmentId) === report) return Effect.void
    offlineReports.set(environmentId, report)
    return Effect.logWarning("Relay environment health check reported offline", {
      environmentId,
      endpoint: endpoint.httpBaseUrl,
      message: error,
      traceId
    })
  }

  const check = Effect.fn("RelayEnvironmentDiscovery.refreshStatus")(function* (
    environment: RelayClientEnvironmentRecord,
    clerkToken: string
  ) {
    const status = yield* relay
      .getEnvironmentStatus({
        clerkToken,
        scopes: [RelayEnvironmentStatusScope, RelayEnvironmentConnectScope],
        environmentId: environment.environmentId
      })
      .pipe(Effect.mapError(mapManagedRelayError))
    const detail = mismatchOf(environment, status)
    if (detail !== null) return yield* new ConnectionBlockedError({ reason: "configuration", detail })
    return status
  })

  const refreshStatus = Effect.fnUntraced(function* (
    environment: RelayClientEnvironmentRecord,
    clerkToken: string,
    asked: number
  ) {
    const { environmentId } = environment
    const result = yield* Effect.result(check(environment, clerkToken))
    if (asked !== generation) return
    if (result._tag === "Success" && result.success.status === "offline") yield* logOffline(result.success)
    else offlineReports.delete(environmentId)
    const entry: DiscoveredRelayEnvironment =
      result._tag === "Success"
        ? { environment, availability: result.success.status, status: result.success }
        : { environment, availability: "error", error: result.failure }
    yield* update(asked, ({ environments }) => ({
      environments: new Map(environments).set(environmentId, entry)
    }))
  })

  const list = Effect.fnUntraced(function* (asked: number) {
    // A user who is not signed in has no computers to list. That is not a failure.
    const clerkToken = yield* session.clerkToken.pipe(
      Effect.catchIf(isSignedOut, () => Effect.succeed(undefined))
    )
    if (clerkToken === undefined) return
    const listed = yield* relay.listEnvironments({ clerkToken }).pipe(Effect.mapError(mapManagedRelayError))
    if (asked !== generation) return
    yield* update(asked, () => ({
      environments: new Map(
        listed.map((environment) => [environment.environmentId, { environment, availability: "checking" }])
      )
    }))
    yield* Effect.forEach(listed, (environment) => refreshStatus(environment, clerkToken, asked), {
      concurrency: "unbounded",
      discard: true
    })
  })

  const refresh = Effect.gen(function* () {
    wasRequested = true
    const asked = generation
    if ((yield* connectivity.status) === "offline") {
      return yield* update(asked, () => ({ refreshing: false, offline: true }))
    }
    yield* SubscriptionRef.set(state, { ...EMPTY_RELAY_ENVIRONMENT_DISCOVERY_STATE, refreshing: true })
    yield* list(asked).pipe(
      Effect.matchEffect({
        onSuccess: () => update(asked, () => ({ refreshing: false })),
        onFailure: (error) => update(asked, () => ({ refreshing: false, error }))
      })
    )
  }).pipe(inTurn)

  yield* connectivity.changes.pipe(
    Stream.changes,
    Stream.runForEach((status) => {
      if (status === "offline") return update(generation, () => ({ refreshing: false, offline: true }))
      return wasRequested ? refresh : Effect.void
    }),
    Effect.forkScoped
  )
  yield* wakeups.changes.pipe(
    Stream.filter((kind) => kind === "credentials-changed"),
    Stream.runForEach(() =>
      Effect.suspend(() => {
        generation += 1
        offlineReports.clear()
        return SubscriptionRef.set(state, EMPTY_RELAY_ENVIRONMENT_DISCOVERY_STATE)
      }).pipe(Effect.andThen(Effect.forkIn(refresh, scope)))
    ),
    Effect.forkScoped
  )
  return RelayEnvironmentDiscovery.of({ state, refresh })
}).pipe(Effect.withSpan("RelayEnvironmentDiscovery.make"))

export const layer = Layer.effect(RelayEnvironmentDiscovery, make)
