import * as Effect from "effect/Effect"
import { uuidv4 } from "../persistence/identifiers"
import { MobileSecureStorage } from "../persistence/MobileSecureStorage"
import { runtime } from "../persistence/runtime"
import { makeTurns } from "@quarnix/shared/turns"

const DEVICE_ID_KEY = "veskora.account.device-id"

const loadOrCreate = Effect.gen(function* () {
  const storage = yield* MobileSecureStorage
  const stored = yield* storage.getItem(DEVICE_ID_KEY)
  if (stored !== null && stored.trim() !== "") return stored
  const created = uuidv4()
  yield* storage.setItem(DEVICE_ID_KEY, created)
  return created
})

const inTurn = makeTurns()

/** The same for every account and for as long as the app stays installed, also when first asked for twice at once. */
export const getDeviceId = (): Promise<string> => inTurn(() => runtime.runPromise(loadOrCreate))
