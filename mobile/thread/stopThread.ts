import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { runAtomCommand } from "@quarnix/client-runtime/state/commands"
import { threadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { threadEnvironment } from "../connection/environmentThreads"
import { succeededOrAlert } from "../connection/succeededOrAlert"
import { onceAtATime } from "../connection/underWay"
import { isSessionRunning } from "./activeWork"
import { threadSessionAtom } from "./threadAtoms"

/** Ends what the agent is at. */
export const stopThread = async (thread: ScopedThreadRef): Promise<void> => {
  const { environmentId, threadId } = thread
  const session = appAtomRegistry.get(threadSessionAtom(thread))
  if (!isSessionRunning(session)) return
  const turnId = session?.activeTurnId
  await onceAtATime(`stop ${threadKey(thread)}`, async () => {
    const result = await runAtomCommand(
      appAtomRegistry,
      threadEnvironment.interruptTurn,
      { environmentId, input: { threadId, ...(turnId && { turnId }) } },
      { label: "thread interrupt" }
    )
    succeededOrAlert(result, "没有停下来", "电脑没有收到，请再试一次。")
  })
}
