import type { ClientCacheKind } from "./clientCacheKind"

export interface CacheRow {
  readonly cacheKey: string
  readonly payload: string
}

/** A row of any kind. */
export interface CacheEntry extends CacheRow {
  readonly kind: ClientCacheKind
  readonly schemaVersion: number
}
