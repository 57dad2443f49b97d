import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Effect from "effect/Effect"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import * as Stream from "effect/Stream"
import { stewardReachAtom } from "./stewardCells"

/** What can be asked of a steward at the moment of a press. */
export const reachOf = (environmentId: string) => appAtomRegistry.get(stewardReachAtom(environmentId))

/** A press shows for so long that it is under way. */
const LONGEST_WAIT = "8 seconds"

/**
 * The same, once a computer that is just being connected is there: no screen says that it is away. What may wait in its
 * mailbox is not held up by that.
 */
export const reachSoon = async (
  environmentId: string,
  mayWait = false
): Promise<ReturnType<typeof reachOf>> => {
  await AtomRegistry.toStream(appAtomRegistry, stewardReachAtom(environmentId)).pipe(
    Stream.takeUntil(
      ({ isComing, offlineSync, reachable }) => reachable || !isComing || (mayWait && offlineSync)
    ),
    Stream.runDrain,
    Effect.timeoutOption(LONGEST_WAIT),
    Effect.runPromise
  )
  return reachOf(environmentId)
}
