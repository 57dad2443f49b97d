import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Effect from "effect/Effect"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import * as Stream from "effect/Stream"
import { stewardReachAtom } from "./stewardCells"

/** What can be asked of a steward at the moment of a press. */
export const reachOf = (environmentId: string) => appAtomRegistry.get(stewardReachAtom(environmentId))

/** How long a press may wait for the computer. */
const LONGEST_WAIT = "8 seconds"

/**
 * Like `reachOf`, but waits for a computer that is connecting, so that no screen says too early that it is away. With `mayWait`,
 * a computer that has a mailbox is not waited for.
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
