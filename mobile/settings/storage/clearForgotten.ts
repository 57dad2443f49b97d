import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import * as Effect from "effect/Effect"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { clearPapers, computersWithPapers } from "../../case-files/papers/papersOnPhone"
import { forgetRemoved, readRemoved } from "../../persistence/connections/removedComputers"
import { clearAutomaticClientCaches, inspectAutomaticCaches } from "./automaticCaches"

/** Clears what is left of removed computers, because the app ended while it removed them, or the disk was full. */
export const clearForgotten = Effect.gen(function* () {
  const isRemoved = yield* readRemoved
  const { catalogStatus, entries } = yield* EnvironmentRegistry
  const { environments } = yield* inspectAutomaticCaches
  const cached = environments.map(({ environmentId }) => environmentId)
  for (const environmentId of new Set([...cached, ...(yield* computersWithPapers)])) {
    // A removed computer may have been paired again. Nobody can say that while the list is unreadable.
    if (SubscriptionRef.getUnsafe(catalogStatus) !== "ready") return
    if (isRemoved(environmentId) && !SubscriptionRef.getUnsafe(entries).has(environmentId)) {
      yield* clearAutomaticClientCaches(environmentId)
      yield* clearPapers(environmentId)
    }
  }
  yield* forgetRemoved
})
