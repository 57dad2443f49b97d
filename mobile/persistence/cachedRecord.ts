import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { safeErrorLogAttributes } from "@quarnix/shared/safeErrorLogAttributes"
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

/** A row that this version cannot read is as good as none, and goes. */
export const loadCachedRecord = Effect.fnUntraced(function* <Record>(
  schema: Schema.ConstraintCodec<Record, string>,
  { cacheKey, environmentId, kind }: CachePlace
) {
  const database = yield* MobileDatabase
  const payload = yield* database.loadCache(environmentId, kind, cacheKey)
  if (Option.isNone(payload)) return Option.none<Record>()
  const record = yield* Effect.result(Schema.decodeEffect(schema)(payload.value))
  if (record._tag === "Success") return Option.some(record.success)
  yield* Effect.logWarning("Discarding corrupt mobile client cache record.").pipe(
    Effect.annotateLogs({ environmentId, kind, cacheKey, ...safeErrorLogAttributes(record.failure) })
  )
  yield* Effect.ignore(database.removeCachePayload(environmentId, kind, cacheKey, payload.value))
  return Option.none<Record>()
})
