import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { runAtomCommand } from "@quarnix/client-runtime/state/commands"
import { threadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { threadEnvironment } from "../connection/environmentThreads"
import { succeededOrAlert } from "../connection/succeededOrAlert"
import { onceAtATime } from "../connection/underWay"
import { shareText } from "../feed/replies/sharing/shareAnswer"
import { environmentThreadDetails } from "../outbox/delivery/threadCreation"
import { formatThreadShareText } from "../feed/replies/sharing/shareTexts"
import { showTopToast } from "../theme/overlays/topToast"

/** Hands all that has been said to another app. */
export const shareThread = async (thread: ScopedThreadRef): Promise<void> => {
  const text = formatThreadShareText(appAtomRegistry.get(environmentThreadDetails.messagesAtom(thread)))
  if (text === "") showTopToast("会话里还没有内容")
  else await shareText(text)
}

export const renameThread = async (
  { environmentId, threadId }: ScopedThreadRef,
  name: string
): Promise<void> => {
  const title = name.trim()
  if (title === "") return showTopToast("标题不能为空")
  const result = await runAtomCommand(
    appAtomRegistry,
    threadEnvironment.updateMetadata,
    { environmentId, input: { threadId, title } },
    { label: "thread rename", reportFailure: false }
  )
  succeededOrAlert(result, "没有改名", "电脑没有收到，请再试一次。")
}

/** Whether it is gone. */
export const deleteThread = async (thread: ScopedThreadRef): Promise<boolean> => {
  const { environmentId, threadId } = thread
  const isDeleted = await onceAtATime(`delete ${threadKey(thread)}`, async () => {
    const result = await runAtomCommand(
      appAtomRegistry,
      threadEnvironment.delete,
      { environmentId, input: { threadId } },
      { label: "thread delete", reportFailure: false }
    )
    return succeededOrAlert(result, "无法删除会话", "电脑没有收到，请再试一次。")
  })
  return isDeleted === true
}
