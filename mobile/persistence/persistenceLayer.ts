import * as Layer from "effect/Layer"
import * as MobileDatabase from "./database/MobileDatabase"
import * as MobileEnvironmentCacheStore from "./database/MobileEnvironmentCacheStore"
import * as MobileSecureStorage from "./MobileSecureStorage"
import * as MobilePreferencesStore from "./preferences/MobilePreferencesStore"

/** All that survives a restart. Built once for the whole app: two instances would mean two locks and lost updates. */
export const layer = Layer.mergeAll(MobilePreferencesStore.layer, MobileEnvironmentCacheStore.layer).pipe(
  Layer.provideMerge(Layer.merge(MobileDatabase.layer, MobileSecureStorage.layer))
)
