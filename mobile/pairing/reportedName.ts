import { bearerRegistration, ConnectionOnboarding } from "@quarnix/client-runtime/connection/onboarding"
import type {
  BearerConnectionRegistration,
  ConnectionCatalogEntry
} from "@quarnix/client-runtime/connection/registrations"
import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { createRuntimeCommand } from "@quarnix/client-runtime/state/commands"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { shouldFollowComputerName } from "../connection/computers/computerNames"
import { savedConnectionsByIdAtom } from "../connection/computers/savedConnections"
import { connectionAtomRuntime } from "../connection/runtime/connectionRuntime"
import { type CachePlace, loadCachedRecord } from "../persistence/database/cachedRecord"
import { MobileDatabase } from "../persistence/database/MobileDatabase"

const VERSION = 1
const ReportedName = Schema.fromJsonString(Schema.Struct({ name: Schema.String }))

const placeOf = (environmentId: EnvironmentId): CachePlace => ({
  environmentId,
  kind: "reported-name",
  cacheKey: "name"
})

/** What the computer called itself when it was last heard. */
export const loadReportedName = (environmentId: EnvironmentId) =>
  loadCachedRecord(ReportedName, placeOf(environmentId))

/**
 * A known computer that is paired again. The name that the user gave it on this phone stays, unless the computer has got
 * another one since.
 */
export const withNameOnPhone = Effect.fnUntraced(function* (
  registration: BearerConnectionRegistration,
  known: ConnectionCatalogEntry | undefined
) {
  const { credential, profile, target } = registration
  if (known === undefined) return registration
  const last = yield* Effect.orElseSucceed(loadReportedName(target.environmentId), Option.none)
  return Option.getOrNull(last)?.name === target.label.trim()
    ? bearerRegistration({ ...profile, label: known.target.label, credential })
    : registration
})

interface Report {
  readonly environmentId: EnvironmentId
  readonly name: string
}

/**
 * A computer that is renamed is renamed here too, also if that happened while the app was closed. The name that the user
 * gave it on this phone stays until then: what counts is that the reported name changes, not that it differs.
 */
export const followReportedName = createRuntimeCommand(connectionAtomRuntime, {
  label: "reported computer name",
  concurrency: { mode: "serial", key: ({ environmentId }: Report) => environmentId },
  execute: Effect.fnUntraced(function* ({ environmentId, name }: Report, atoms) {
    const place = placeOf(environmentId)
    const last = Option.getOrNull(yield* loadReportedName(environmentId))
    const saved = atoms.get(savedConnectionsByIdAtom).get(environmentId)
    if (saved === undefined || last?.name === name) return
    if (last !== null && shouldFollowComputerName(saved.environmentLabel, name)) {
      const { updateBearer } = yield* ConnectionOnboarding
      yield* updateBearer({ environmentId, label: name, httpBaseUrl: saved.displayUrl })
    }
    // Noted only now, so that a name that could not be taken over is tried again.
    const registry = yield* EnvironmentRegistry
    const database = yield* MobileDatabase
    const row = yield* Schema.encodeEffect(ReportedName)({ name })
    yield* registry.whileRegistered(
      environmentId,
      database.saveCache(environmentId, place.kind, place.cacheKey, VERSION, row)
    )
  })
})
