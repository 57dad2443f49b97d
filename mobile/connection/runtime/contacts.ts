import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as DateTime from "effect/DateTime"
import * as Effect from "effect/Effect"
import * as Atom from "effect/reactivity/Atom"
import * as Schema from "effect/Schema"
import type { CachePlace } from "../../persistence/database/cachedRecord"
import { MobileDatabase } from "../../persistence/database/MobileDatabase"

// When each computer was last there. Being connected proves nothing: a phone that wakes takes a while to notice.

/** When each computer was last there in this run of the app, in ISO 8601. */
export const contactsAtom = Atom.make<ReadonlyMap<EnvironmentId, string>>(new Map()).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:contacts")
)

const VERSION = 1

/** The last contact with a computer as it is stored, for the next run. */
export const Contact = Schema.fromJsonString(Schema.Struct({ at: Schema.String }))
export const contactPlace = (environmentId: EnvironmentId): CachePlace => ({
  environmentId,
  kind: "last-contact",
  cacheKey: "time"
})

/** Notes that the computer has just answered. */
export const noteContact = Effect.fn("mobile.connection.noteContact")(function* (
  environmentId: EnvironmentId
) {
  const registry = yield* EnvironmentRegistry
  const database = yield* MobileDatabase
  const at = DateTime.formatIso(yield* DateTime.now)
  appAtomRegistry.update(contactsAtom, (contacts) => new Map(contacts).set(environmentId, at))
  const { cacheKey, kind } = contactPlace(environmentId)
  const row = yield* Schema.encodeEffect(Contact)({ at })
  yield* registry.whileRegistered(
    environmentId,
    database.saveCache(environmentId, kind, cacheKey, VERSION, row)
  )
})
