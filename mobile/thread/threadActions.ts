import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { threadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { makeListeners } from "@quarnix/shared/listeners"
import { askThread } from "../connection/askThread"
import { threadEnvironment } from "../connection/environmentThreads"
import { onceAtATime } from "../connection/underWay"
import { saidIn } from "../feed/entries/threadFeed"
import { shareText } from "../feed/replies/sharing/shareAnswer"
import { formatThreadShareText } from "../feed/replies/sharing/shareTexts"
import { showTopToast } from "../theme/overlays/topToast"
import { changeThreads } from "../thread-list/changes/changeThreads"
import { selectedThreadAtom } from "./creation/threadCreationAtom"
import { loadEarlierTurns } from "./earlierTurns"
import { earlierTurnsAtom, feedSourceAtom, isThreadFollowedAtom, threadContentAtom } from "./threadAtoms"

/** The list of apps usually comes sooner. */
const LOADING_TOAST_MS = 5000

/** Hands all that has been said to another app, unless the user has left meanwhile. */
export const shareThread = async (thread: ScopedThreadRef, signal: AbortSignal): Promise<void> => {
  const content = appAtomRegistry.get(threadContentAtom(thread))
  if (content.kind === "loading") return showTopToast("会话还在加载，请稍后再试")
  if (content.kind === "unavailable") return showTopToast(content.title)
  if (appAtomRegistry.get(earlierTurnsAtom(thread)) !== "none") {
    showTopToast("正在取更早的消息…", LOADING_TOAST_MS)
  }
  const hasBeginning = await loadEarlierTurns(thread, signal)
  if (signal.aborted) return
  const messages = saidIn(appAtomRegistry.get(feedSourceAtom(thread)))
  const text = formatThreadShareText(messages, {
    hasBeginning,
    isUpToDate: appAtomRegistry.get(isThreadFollowedAtom(thread))
  })
  if (text === "") showTopToast("会话里还没有内容")
  else await shareText(text, appAtomRegistry.get(selectedThreadAtom(thread))?.title ?? "", signal)
}

export const renameThread = async (thread: ScopedThreadRef, name: string): Promise<void> => {
  const title = name.trim()
  if (title === "") return showTopToast("标题不能为空")
  const shown = appAtomRegistry.get(selectedThreadAtom(thread))
  if (shown !== null && shown.title !== title)
    await changeThreads([{ thread: shown, does: "updateMetadata", title }])
}

const deletions = makeListeners<[key: string]>()

/** Calls the listener with the key of each conversation that was deleted here. */
export const subscribeDeletions = deletions.subscribe

/** Deletes a conversation on its computer. */
export const deleteThread = async (thread: ScopedThreadRef): Promise<void> => {
  const key = threadKey(thread)
  const isDeleted = await onceAtATime(`delete ${key}`, () =>
    askThread(thread, threadEnvironment.delete, {}, "无法删除会话", "删除失败，请重试。")
  )
  if (isDeleted === true) deletions.tell(key)
}
