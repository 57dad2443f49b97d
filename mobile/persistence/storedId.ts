import * as Effect from "effect/Effect"
import * as Semaphore from "effect/Semaphore"
import { uuidv4 } from "./identifiers"
import { MobileSecureStorage } from "./MobileSecureStorage"

/** A random id that lasts for as long as the app is installed, also when it is first asked for twice at once. */
export const storedId = (key: string) => {
  const permit = Semaphore.makeUnsafe(1)
  return Effect.gen(function* () {
    const storage = yield* MobileSecureStorage
    const stored = yield* storage.getItem(key)
    if (stored !== null && stored.trim() !== "") return stored
    const created = uuidv4()
    yield* storage.setItem(key, created)
    return created
  }).pipe(permit.withPermit)
}
