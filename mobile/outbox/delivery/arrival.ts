import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { recordIn } from "@quarnix/client-runtime/state/places"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import * as Predicate from "effect/Predicate"
import { environmentShell } from "../../connection/environmentShells"
import { threadEnvironment } from "../../connection/environmentThreads"
import { runOrThrow } from "../../connection/runOrThrow"
import type { QueuedThreadMessage } from "../queue/queuedThreadMessage"

/** Whether something that may have been sent to a conversation is there. */
export type Arrival =
  | { readonly kind: "there" }
  | { readonly kind: "absent"; readonly thread: OrchestrationThread }
  /** The conversation itself is gone. */
  | { readonly kind: "gone" }
  /** Its computer is away, or did not answer: whatever depends on it has to wait. */
  | { readonly kind: "unknown" }

/**
 * Whether a conversation is missing in its computer's list, which has all conversations except archived ones. A list without any
 * case says nothing: the computer has just started, and will list them in a moment.
 */
const isUnlisted = ({ environmentId, threadId }: ScopedThreadRef): boolean => {
  const { snapshot, status } = appAtomRegistry.get(environmentShell.stateValueAtom(environmentId))
  const { projects = [], threads = [] } = snapshot ?? {}
  return status === "live" && projects.length > 0 && recordIn(threads, threadId) === undefined
}

/**
 * Asks the computer, from the newest turns of a conversation back to those before `after`. Without `isWanted` only whether
 * the conversation is there.
 */
export const lookInto = async (
  { environmentId, threadId }: ScopedThreadRef,
  after: string | undefined,
  isWanted?: (thread: OrchestrationThread) => boolean
): Promise<Arrival> => {
  try {
    const input = { threadId, after, isWanted }
    const found = await runOrThrow(threadEnvironment.lookBack, { environmentId, input })
    if (found === null) return { kind: "gone" }
    return found.isThere ? { kind: "there" } : { kind: "absent", thread: found.thread }
  } catch (error) {
    // For a conversation that was deleted long ago, some computers give only this error. They can show archived ones, so a
    // conversation that is in no list either is gone.
    const isGone =
      Predicate.isTagged(error, "OrchestrationGetSnapshotError") && isUnlisted({ environmentId, threadId })
    return { kind: isGone ? "gone" : "unknown" }
  }
}

/**
 * Whether a message that may have been sent is in its conversation. For a message that was never sent, only whether the
 * conversation exists.
 */
export const arrivalOf = (message: QueuedThreadMessage): Promise<Arrival> =>
  lookInto(
    message,
    message.sentAs?.after,
    message.mayHaveArrived === true
      ? ({ messages }) => messages.some(({ id }) => id === message.messageId)
      : undefined
  )
