import type { ConnectionCatalogEntry } from "@quarnix/client-runtime/connection/registrations"
import type { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import {
  isRelayOnlyBackendOrigin,
  type RelayPairingMetadata
} from "@quarnix/client-runtime/relay/relayPairing"
import { request } from "@quarnix/client-runtime/rpc/environmentRpc"
import type { AuthClientPresentationMetadata } from "@quarnix/contracts/environment/authorization"
import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Clock from "effect/Clock"
import * as Effect from "effect/Effect"
import { relayPairingOf, updateRelayPairing } from "../../persistence/connections/relayPairings"
import type { MobileSecureStorage } from "../../persistence/MobileSecureStorage"
import { registeredNames } from "../clientMetadata"
import { DEVICE_FEATURES } from "./deviceFeatures"
import {
  type DeviceRegistrationTable,
  keepDeviceRegistration,
  readDeviceRegistrationTable,
  removalsOf
} from "./deviceRegistrationTable"

// A computer learns of this phone in two ways that do not know of each other. Rounds register it once with each
// computer, and remember that. A declaration goes out on every new session, because a computer forgets with the
// session what the phone can show.

/** Time between two registration rounds. A computer whose registration failed is left alone for as long. */
export const DEVICE_REGISTRATION_INTERVAL_MS = 300_000
export const DEVICE_REGISTRATION_CAPABILITY_TIMEOUT_MS = 5_000
const DEVICE_REGISTRATION_REQUEST_TIMEOUT_MS = 15_000

interface RegistrationDevice {
  readonly id: string
  readonly label: string
  readonly platform: "android" | "ios"
  readonly model?: string
  readonly features: ReadonlyArray<string>
}

/** This phone as it registers with a computer. Null if no computer would accept the id. */
export const registrationDevice = (
  id: string,
  clientMetadata: () => AuthClientPresentationMetadata,
  platform: RegistrationDevice["platform"]
): RegistrationDevice | null => {
  if (!/^[\w-]{1,64}$/.test(id)) return null
  return { id, ...registeredNames(clientMetadata()), platform, features: DEVICE_FEATURES }
}

/** This phone, and the account that is signed in on it. */
export interface RegisteringPhone {
  readonly getDeviceToken: () => string | null
  readonly getDeviceId: () => Promise<string>
  readonly clientMetadata: () => AuthClientPresentationMetadata
  readonly platform: RegistrationDevice["platform"]
}

/** The last failed attempt of each computer. */
export type FailedAttempts = Map<EnvironmentId, { readonly deviceId: string; readonly failedAt: number }>

const warn = (message: string, environmentId: EnvironmentId) => logWarningOf({ environmentId })(message)

/** The id of this phone. Undefined if it cannot be read, which is logged. */
const deviceId = ({ getDeviceId }: RegisteringPhone, failure: string) =>
  Effect.tryPromise({ try: getDeviceId, catch: (error) => error }).pipe(
    Effect.catch((error) => Effect.as(logWarningOf()(failure)(error), undefined))
  )

/** True for a computer without an address of its own. Its registration is kept with its relay pairing, and deleted with that. */
const isReachedByRelayOnly = (
  { profile, target }: ConnectionCatalogEntry,
  relayPairing: RelayPairingMetadata | null
): boolean =>
  target._tag === "RelayConnectionTarget" ||
  relayPairing?.relayOnly === true ||
  (profile?._tag === "BearerConnectionProfile" && isRelayOnlyBackendOrigin(profile.httpBaseUrl))

/** Registers this phone with every computer that supports it and does not know the phone yet. Never fails. */
export const runDeviceRegistrationRound = Effect.fn("mobile.deviceRegistration.round")(function* (
  input: RegisteringPhone & {
    readonly entries: ReadonlyMap<EnvironmentId, ConnectionCatalogEntry>
    readonly registry: Pick<EnvironmentRegistry["Service"], "run">
    readonly storage: MobileSecureStorage["Service"]
    readonly hasCapability: (environmentId: EnvironmentId) => Effect.Effect<boolean, unknown>
    /** Time of the round, in milliseconds since the epoch. */
    readonly now: number
    readonly failedAttempts: FailedAttempts
  }
) {
  const { entries, failedAttempts, now, registry, storage } = input
  if (input.getDeviceToken() === null) return
  const id = yield* deviceId(input, "Could not load the mobile device id for registration.")
  if (id === undefined) return
  const device = registrationDevice(id, input.clientMetadata, input.platform)
  if (device === null)
    return yield* Effect.logWarning("Skipping mobile device registration with an invalid device id.")

  const isCapable = (environmentId: EnvironmentId) =>
    input.hasCapability(environmentId).pipe(
      Effect.timeoutOrElse({
        duration: DEVICE_REGISTRATION_CAPABILITY_TIMEOUT_MS,
        orElse: () => Effect.succeed(false)
      }),
      Effect.catch((error) =>
        Effect.as(warn("Could not read the environment capabilities.", environmentId)(error), false)
      )
    )

  const register = (environmentId: EnvironmentId, isRelayOnly: boolean) =>
    Effect.gen(function* () {
      const failed = (message: string) => (error: unknown) => {
        failedAttempts.set(environmentId, { deviceId: id, failedAt: now })
        return Effect.as(warn(message, environmentId)(error), false)
      }
      const removalsBefore = removalsOf(environmentId)
      const isRegistered = yield* registry
        .run(
          environmentId,
          request(WS_METHODS.veskoraRegisterDevice, { device }, DEVICE_REGISTRATION_REQUEST_TIMEOUT_MS)
        )
        .pipe(
          Effect.as(true),
          Effect.catch(failed("Could not register the mobile device with the environment."))
        )
      if (!isRegistered) return
      const registeredAt = new Date(now).toISOString()
      const isKept = yield* (
        isRelayOnly
          ? updateRelayPairing(environmentId, { deviceRegisteredId: id, deviceRegisteredAt: registeredAt })
          : keepDeviceRegistration(environmentId, { deviceId: id, registeredAt }, removalsBefore, storage)
      ).pipe(Effect.as(true), Effect.catch(failed("Could not persist mobile device registration.")))
      if (isKept) failedAttempts.delete(environmentId)
    })

  /** The stored registrations, read when the first computer needs them. Null if they cannot be read. */
  const table = yield* Effect.cached(
    Effect.map(readDeviceRegistrationTable(storage), (stored): DeviceRegistrationTable | null => {
      if (stored._tag === "unavailable") return null
      return stored._tag === "loaded" ? stored.table : {}
    })
  )
  for (const [environmentId, entry] of entries) {
    if (!(yield* isCapable(environmentId))) continue
    const relayPairing = relayPairingOf(environmentId)
    const isRelayOnly = isReachedByRelayOnly(entry, relayPairing)
    if (isRelayOnly && relayPairing === null) {
      yield* warn("Skipping relay-only device registration without metadata.", environmentId)(undefined)
      continue
    }
    const registrations = isRelayOnly ? {} : yield* table
    if (registrations === null) continue
    const knownId = isRelayOnly ? relayPairing?.deviceRegisteredId : registrations[environmentId]?.deviceId
    if (knownId === id) {
      failedAttempts.delete(environmentId)
      continue
    }
    const last = failedAttempts.get(environmentId)
    if (last?.deviceId === id && now < last.failedAt + DEVICE_REGISTRATION_INTERVAL_MS) continue
    yield* register(environmentId, isRelayOnly)
  }
})

/** Tells the computer at the other end of a new session what this phone can show. True once it knows. Never fails. */
export const declareDeviceFeaturesForSession = Effect.fn("mobile.deviceRegistration.declareFeatures")(
  function* (
    input: RegisteringPhone & {
      readonly environmentId: EnvironmentId
      /** What the computer supports. Null if it has not said yet. */
      readonly capabilities: ExecutionEnvironmentCapabilities | null
      readonly register: (device: RegistrationDevice) => Effect.Effect<unknown, unknown>
      /** Called with the time from which on the computer's answers hold all that the phone can show. */
      readonly onDeclared: (at: number) => void
    }
  ) {
    const { capabilities } = input
    if (input.getDeviceToken() === null) return false
    const understandsOne =
      capabilities?.veskoraRichBlocks !== undefined || capabilities?.veskoraConversationSync !== undefined
    if (capabilities?.veskoraDeviceRegister !== true || !understandsOne) return false

    const id = yield* deviceId(input, "Could not load the mobile device id for the feature declaration.")
    const device = id === undefined ? null : registrationDevice(id, input.clientMetadata, input.platform)
    if (device === null) return false
    return yield* input.register(device).pipe(
      Effect.timeout(DEVICE_REGISTRATION_REQUEST_TIMEOUT_MS),
      Effect.andThen(Clock.currentTimeMillis),
      Effect.map((now) => {
        input.onDeclared(now)
        return true
      }),
      Effect.catch((error) =>
        Effect.as(
          warn(
            "Could not declare the mobile device features to the environment.",
            input.environmentId
          )(error),
          false
        )
      )
    )
  }
)
