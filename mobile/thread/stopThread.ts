import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { threadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { askThread } from "../connection/askThread"
import { threadEnvironment } from "../connection/environmentThreads"
import { onceAtATime } from "../connection/underWay"
import { isSessionRunning } from "./activeWork"
import { threadSessionAtom } from "./threadAtoms"

/** Ends what the agent is at. */
export const stopThread = async (thread: ScopedThreadRef): Promise<void> => {
  const session = appAtomRegistry.get(threadSessionAtom(thread))
  if (!isSessionRunning(session)) return
  const turnId = session?.activeTurnId
  await onceAtATime(`stop ${threadKey(thread)}`, () =>
    askThread(thread, threadEnvironment.interruptTurn, turnId ? { turnId } : {}, "未能停止")
  )
}
