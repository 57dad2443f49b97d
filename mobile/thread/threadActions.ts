import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { threadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { askThread } from "../connection/askThread"
import { threadEnvironment } from "../connection/environmentThreads"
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

export const renameThread = async (thread: ScopedThreadRef, name: string): Promise<void> => {
  const title = name.trim()
  if (title === "") return showTopToast("标题不能为空")
  await askThread(thread, threadEnvironment.updateMetadata, { title }, "重命名失败")
}

/** Whether it is gone. */
export const deleteThread = async (thread: ScopedThreadRef): Promise<boolean> => {
  const isDeleted = await onceAtATime(`delete ${threadKey(thread)}`, () =>
    askThread(thread, threadEnvironment.delete, {}, "无法删除会话")
  )
  return isDeleted === true
}
