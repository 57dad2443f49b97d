import { EnvironmentOwnedDataCleanup } from "@quarnix/client-runtime/platform/persistence"
import { clearRelayReplaced } from "@quarnix/client-runtime/relay/closeReasons"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import { removeDeviceRegistration } from "../../account/device/deviceRegistrationTable"
import { deleteRelayPairingMetadata } from "../../persistence/connections/relayPairings"
import type { Feature } from "../../theme/navigation/feature"

/** Deletes what one feature keeps for a computer. */
type ClearEnvironmentData = (environmentId: EnvironmentId) => Effect.Effect<void, unknown>

const OWN_STEPS: ReadonlyArray<ClearEnvironmentData> = [
  removeDeviceRegistration,
  deleteRelayPairingMetadata,
  (environmentId) => Effect.sync(() => clearRelayReplaced(environmentId))
]

type Cleaners = NonNullable<Feature["cleaners"]>

let ofFeatures: Cleaners = []

/** Takes the cleaners of all features, which this folder may not import. The shell calls it before anything connects. */
export const handDownCleaners = (cleaners: Cleaners): void => void (ofFeatures = cleaners)

const loaded =
  (load: Cleaners[number]): ClearEnvironmentData =>
  (environmentId) =>
    Effect.flatMap(Effect.tryPromise(load), (cleaner) => cleaner.default(environmentId))

/** A step that fails is logged and holds up no other: the computer is removed in any case. */
export const environmentOwnedDataCleanupLayer = Layer.succeed(EnvironmentOwnedDataCleanup, {
  clear: (environmentId) =>
    Effect.forEach(
      [...OWN_STEPS, ...ofFeatures.map(loaded)],
      (step) =>
        Effect.catchCause(step(environmentId), (cause) =>
          logWarningOf({ environmentId })("Could not clear mobile environment-owned data.")(
            cause.reasons.find((reason) => reason._tag === "Fail")?.error
          )
        ),
      { concurrency: "unbounded", discard: true }
    )
})
