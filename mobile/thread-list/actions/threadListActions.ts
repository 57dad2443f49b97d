import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { askThread } from "../../connection/askThread"
import { threadEnvironment } from "../../connection/environmentThreads"
import { environmentThreadShells } from "../../connection/environmentThreadShells"
import { orchestrationEnvironment } from "../../connection/orchestrationEnvironment"
import { onceAtATime } from "../../connection/underWay"
import { showAlert } from "../../platform/screen/alerts"
import { showConfirmDialog } from "../../theme/overlays/confirmDialog"
import { changeThreads, type NewThreadChange } from "../changes/changeThreads"
import { pinOrderKeyBetween } from "../order/orderKeys"
import { rowId } from "../order/threadMoves"
import { canSnooze } from "../sections/snooze"
import { titleWithCase } from "../titleWithCase"
import { tap } from "./tap"
import { computerCan, type ThreadCapability } from "./threadCapabilities"

// What every list lets the user do with a conversation. What cannot be done is told to the user.

/** Whether the computer is new enough for this. If not, the user is told. */
const offers = (
  { environmentId }: ScopedThreadShell,
  capability: ThreadCapability,
  title: string,
  lacking: string
) => {
  const isOffered = computerCan(environmentId, capability)
  if (!isOffered) showAlert(title, `这台电脑上的梧岚暂不支持${lacking}`)
  return isOffered
}

export const refreshArchivedThreadsForEnvironment = (environmentId: EnvironmentId): void =>
  appAtomRegistry.refresh(orchestrationEnvironment.archivedShellSnapshot({ environmentId, input: {} }))

/** Has the second of two quick presses do nothing. */
const once = async (kind: string, thread: ScopedThreadShell, work: () => Promise<unknown>): Promise<void> =>
  void (await onceAtATime(`${kind} ${rowId(thread)}`, work))

/** Puts a conversation away, or takes it back. The user feels that the press counted, even if nothing comes of it. */
const putAway = (thread: ScopedThreadShell, work: () => Promise<unknown>): Promise<void> =>
  once("put away", thread, () => {
    tap()
    return work()
  })

/** Makes a change after which the conversation leaves its place. Its row slides out. */
const dismiss = (thread: ScopedThreadShell, change: Omit<NewThreadChange, "thread">): Promise<void> =>
  changeThreads([{ thread, ...change }], { slides: true })

export const archiveThread = (thread: ScopedThreadShell): Promise<void> =>
  putAway(thread, async () => {
    if (thread.session?.status === "running" && thread.session.activeTurnId) {
      return showAlert("无法归档会话", "此会话正在运行。请先中断运行后重试。")
    }
    return dismiss(thread, { does: "archive" })
  })

export const unarchiveThread = (thread: ScopedThreadShell): Promise<void> =>
  putAway(thread, () => dismiss(thread, { does: "unarchive" }))

export const confirmDeleteThread = (thread: ScopedThreadShell): void =>
  showConfirmDialog({
    title: "删除会话？",
    message: `会话 ${titleWithCase(thread)} 将被永久删除，包括其全部历史记录。`,
    confirmText: "删除",
    destructive: true,
    onConfirm: () => void putAway(thread, () => dismiss(thread, { does: "delete" }))
  })

export const settleThread = (thread: ScopedThreadShell): Promise<void> =>
  putAway(thread, async () => {
    if (!offers(thread, "threadSettlement", "无法收起会话", "收起，请更新服务端后再使用收起。")) return
    return dismiss(thread, { does: "settle" })
  })

export const unsettleThread = (thread: ScopedThreadShell): Promise<void> =>
  putAway(thread, async () => {
    if (!offers(thread, "threadSettlement", "无法取消收起会话", "收起，请更新服务端后再使用收起。")) return
    return dismiss(thread, { does: "unsettle" })
  })

const SNOOZE = "snooze"

export const snoozeThread = (thread: ScopedThreadShell, snoozedUntil: string): Promise<void> =>
  once(SNOOZE, thread, async () => {
    const title = "无法暂停会话"
    if (!offers(thread, "threadSnooze", title, "暂停，请更新服务端后再使用暂停。")) return
    if (thread.hasPendingApprovals || thread.hasPendingUserInput) {
      return showAlert(title, "此会话正在等待你的处理。请先回应待处理请求，再暂停会话。")
    }
    if (!canSnooze(thread, { now: new Date().toISOString() })) {
      return showAlert(title, "此会话仍在启动运行。开始运行后再重试。")
    }
    tap()
    return dismiss(thread, { does: "snooze", snoozedUntil })
  })

export const unsnoozeThread = (thread: ScopedThreadShell): Promise<void> =>
  once(SNOOZE, thread, async () => {
    if (!offers(thread, "threadSnooze", "无法唤醒会话", "暂停，请更新服务端后再唤醒会话。")) return
    tap()
    return dismiss(thread, { does: "unsnooze" })
  })

/** The key that places a conversation above all pinned ones, on whichever computer they are. */
const topPinKey = () => {
  const keys = appAtomRegistry
    .get(environmentThreadShells.threadShellsAtom)
    .flatMap(({ pinnedAt, pinOrderKey }) => (pinnedAt && pinOrderKey ? [pinOrderKey] : []))
  return pinOrderKeyBetween(null, keys.toSorted()[0] ?? null)
}

export const pinThread = async (thread: ScopedThreadShell): Promise<void> => {
  if (!offers(thread, "threadPinning", "无法置顶会话", "置顶，请更新服务端后再使用置顶。")) return
  tap()
  const orderKey = computerCan(thread.environmentId, "threadPinReorder") ? topPinKey() : null
  return changeThreads([{ thread, does: "pin", ...(orderKey !== null && { orderKey }) }])
}

export const unpinThread = async (thread: ScopedThreadShell): Promise<void> => {
  if (!offers(thread, "threadPinning", "无法取消置顶会话", "置顶，请更新服务端后再取消置顶。")) return
  tap()
  return changeThreads([{ thread, does: "unpin" }])
}

export const regenerateThreadTitle = async (thread: ScopedThreadShell): Promise<void> => {
  if (thread.titleRegeneration) return
  await once("retitle", thread, async () => {
    const title = "无法重新生成标题"
    if (!offers(thread, "threadTitleRegeneration", title, "重新生成标题，请更新服务端后再试。")) return
    tap()
    const { environmentId, id: threadId } = thread
    const asked = { regenerateTitle: true } as const
    await askThread(
      { environmentId, threadId },
      threadEnvironment.updateMetadata,
      asked,
      title,
      "会话标题无法重新生成。"
    )
  })
}
