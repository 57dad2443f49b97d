import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { EnvironmentSupervisor } from "@quarnix/client-runtime/connection/supervisor"
import type { RpcSession } from "@quarnix/client-runtime/rpc/sessionFactory"
import { requestThreadSnapshotRefresh } from "@quarnix/client-runtime/state/threads/threadRequests"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Clock from "effect/Clock"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as Queue from "effect/Queue"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { MobileSecureStorage } from "../../persistence/MobileSecureStorage"
import { appState } from "../../platform/device/appState"
import { getDeviceToken } from "../accountSession"
import { authClientMetadata } from "../clientMetadata"
import { recordConversationSyncVersion } from "../conversationSync"
import { getDeviceId } from "./deviceId"
import {
  declareDeviceFeaturesForSession,
  DEVICE_REGISTRATION_CAPABILITY_TIMEOUT_MS,
  DEVICE_REGISTRATION_INTERVAL_MS,
  type FailedAttempts,
  type RegisteringPhone,
  runDeviceRegistrationRound
} from "./deviceRegistration"

/** Several computers that appear at once make one round. */
const ROUND_DEBOUNCE_MS = 1_000

const thisPhone: RegisteringPhone = {
  getDeviceToken,
  getDeviceId,
  clientMetadata: authClientMetadata,
  platform: "android"
}

const capabilitiesOf = ({ initialConfig }: RpcSession) =>
  initialConfig.pipe(
    Effect.map(({ environment }) => environment.capabilities),
    Effect.orElseSucceed(() => null)
  )

const sameIds = (a: ReadonlyArray<EnvironmentId>, b: ReadonlyArray<EnvironmentId>) =>
  a.length === b.length && a.every((id, index) => id === b[index])

/** Makes this phone known to all paired computers, for as long as the connections to them live. */
export const mobileDeviceRegistrationLayer = Layer.effectDiscard(
  Effect.gen(function* () {
    const registry = yield* EnvironmentRegistry
    const storage = yield* MobileSecureStorage
    const failedAttempts: FailedAttempts = new Map()
    const requests = yield* Queue.sliding<void>(1)
    const ask = () => void Queue.offerUnsafe(requests, undefined)

    const hasCapability = (environmentId: EnvironmentId) =>
      registry.run(
        environmentId,
        Effect.gen(function* () {
          const session = yield* SubscriptionRef.get((yield* EnvironmentSupervisor).session)
          const capabilities = Option.isSome(session) ? yield* capabilitiesOf(session.value) : null
          return capabilities?.veskoraDeviceRegister === true
        })
      )
    const round = Effect.gen(function* () {
      yield* runDeviceRegistrationRound({
        ...thisPhone,
        entries: yield* SubscriptionRef.get(registry.entries),
        registry,
        storage,
        hasCapability,
        now: yield* Clock.currentTimeMillis,
        failedAttempts
      })
    }).pipe(Effect.withSpan("mobile.deviceRegistration.run"))

    yield* Effect.acquireRelease(
      Effect.sync(() => appState.subscribe((state) => state === "active" && ask())),
      (remove) => Effect.sync(remove)
    )
    yield* SubscriptionRef.changes(registry.entries).pipe(
      Stream.runForEach(() => Effect.sync(ask)),
      Effect.forkScoped
    )
    yield* Effect.sync(ask).pipe(
      Effect.andThen(Effect.sleep(DEVICE_REGISTRATION_INTERVAL_MS)),
      Effect.forever,
      Effect.forkScoped
    )
    yield* Stream.fromQueue(requests).pipe(
      Stream.debounce(ROUND_DEBOUNCE_MS),
      Stream.runForEach(() => round),
      Effect.forkScoped
    )

    // Sessions whose computer was told of this phone. Kept outside the streams, which start over with every new computer.
    const introducedTo = new WeakSet<RpcSession>()
    const introduceTo = Effect.fnUntraced(function* (environmentId: EnvironmentId, session: RpcSession) {
      const capabilities = yield* Effect.timeoutOrElse(capabilitiesOf(session), {
        duration: DEVICE_REGISTRATION_CAPABILITY_TIMEOUT_MS,
        orElse: () => Effect.succeed(null)
      })
      yield* recordConversationSyncVersion(environmentId, capabilities)
      yield* declareDeviceFeaturesForSession({
        ...thisPhone,
        environmentId,
        capabilities,
        register: (device) => session.client[WS_METHODS.veskoraRegisterDevice]({ device }),
        onDeclared: (at) => requestThreadSnapshotRefresh(environmentId, at)
      })
      introducedTo.add(session)
    })

    const introduceToSessionsOf = (environmentId: EnvironmentId) =>
      registry
        .followStream(
          environmentId,
          Stream.unwrap(Effect.map(EnvironmentSupervisor, ({ session }) => SubscriptionRef.changes(session)))
        )
        .pipe(
          Stream.switchMap((session) =>
            Option.isNone(session) || introducedTo.has(session.value)
              ? Stream.empty
              : Stream.fromEffect(introduceTo(environmentId, session.value))
          )
        )
    yield* SubscriptionRef.changes(registry.entries).pipe(
      Stream.map((entries) => Array.from(entries.keys())),
      Stream.changesWith(sameIds),
      Stream.switchMap((ids) =>
        Stream.mergeAll(ids.map(introduceToSessionsOf), { concurrency: "unbounded" })
      ),
      Stream.runDrain,
      Effect.forkScoped
    )
  })
)
