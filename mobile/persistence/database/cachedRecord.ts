import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import type { ClientCacheKind } from "./clientCacheKind"
import { MobileDatabase } from "./MobileDatabase"

/** Where a computer's record lies in the client's cache. */
export interface CachePlace {
  readonly environmentId: EnvironmentId
  readonly kind: ClientCacheKind
  readonly cacheKey: string
}

/** None for a record that this version cannot read. Its row is deleted. */
export const readCachedRecord = Effect.fnUntraced(function* <Record>(
  schema: Schema.ConstraintCodec<Record, string>,
  { cacheKey, environmentId, kind }: CachePlace,
  payload: string,
  text = payload
) {
  const record = yield* Effect.result(Schema.decodeEffect(schema)(text))
  if (record._tag === "Success") return Option.some(record.success)
  const warn = logWarningOf({ environmentId, kind, cacheKey })
  yield* warn("Discarding corrupt mobile client cache record.")(record.failure)
  const database = yield* MobileDatabase
  yield* Effect.ignore(database.removeCachePayload(environmentId, kind, cacheKey, payload))
  return Option.none<Record>()
})

export const loadCachedRecord = Effect.fnUntraced(function* <Record>(
  schema: Schema.ConstraintCodec<Record, string>,
  place: CachePlace
) {
  const database = yield* MobileDatabase
  const payload = yield* database.loadCache(place.environmentId, place.kind, place.cacheKey)
  return Option.isNone(payload)
    ? Option.none<Record>()
    : yield* readCachedRecord(schema, place, payload.value)
})
