import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import * as Effect from "effect/Effect"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { clearPapers, computersWithPapers } from "../../case-files/papers/papersOnPhone"
import {
  CONNECTION_CATALOG_KEY,
  DAMAGED_CATALOG_KEY
} from "../../persistence/connections/connectionCatalogStore"
import { MobileSecureStorage } from "../../persistence/MobileSecureStorage"
import { clearAutomaticClientCaches, inspectAutomaticCaches } from "./automaticCaches"

/** Clears what is left of removed computers, because the app ended while it removed them, or the disk was full. */
export const clearForgotten = Effect.gen(function* () {
  const { getItem } = yield* MobileSecureStorage
  // Nobody has removed a computer that is missing because the list was lost or damaged.
  const isLost = (yield* getItem(CONNECTION_CATALOG_KEY)) === null
  if (isLost || (yield* getItem(DAMAGED_CATALOG_KEY)) !== null) return
  const { catalogStatus, entries } = yield* EnvironmentRegistry
  const { environments } = yield* inspectAutomaticCaches
  const cached = environments.map(({ environmentId }) => environmentId)
  for (const environmentId of new Set([...cached, ...(yield* computersWithPapers)])) {
    const isReadable = SubscriptionRef.getUnsafe(catalogStatus) === "ready"
    if (isReadable && !SubscriptionRef.getUnsafe(entries).has(environmentId)) {
      yield* clearAutomaticClientCaches(environmentId)
      yield* clearPapers(environmentId)
    }
  }
})
