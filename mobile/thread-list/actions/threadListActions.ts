import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { threadEnvironment } from "../../connection/environmentThreads"
import { environmentThreadShells } from "../../connection/environmentThreadShells"
import { orchestrationEnvironment } from "../../connection/orchestrationEnvironment"
import { onceAtATime } from "../../connection/underWay"
import { showConfirmDialog } from "../../theme/overlays/confirmDialog"
import { pinOrderKeyBetween } from "../order/orderKeys"
import { rowId } from "../order/threadMoves"
import { canSnooze } from "../sections/snooze"
import { withThreadDismissal } from "./leavingThreads"
import { computerCan, type ThreadCapability } from "./threadCapabilities"
import { ask, refuse, tap } from "./threadCommand"

// What every list lets the user do with a conversation. Each answers whether it was done; what was refused or failed has
// been told to the user by then.

/** Whether the computer is new enough for this. If not, the user is told. */
const offers = (
  { environmentId }: ScopedThreadShell,
  capability: ThreadCapability,
  title: string,
  lacking: string
) => computerCan(environmentId, capability) || refuse(title, `这台电脑上的梧岚暂不支持${lacking}`)

export const refreshArchivedThreadsForEnvironment = (environmentId: EnvironmentId): void =>
  appAtomRegistry.refresh(orchestrationEnvironment.archivedShellSnapshot({ environmentId, input: {} }))

const once = async (
  kind: string,
  thread: ScopedThreadShell,
  work: () => Promise<boolean>
): Promise<boolean> => (await onceAtATime(`${kind} ${rowId(thread)}`, work)) ?? false

const archivedOrBack = async (thread: ScopedThreadShell, work: () => Promise<boolean>) => {
  const isDone = await withThreadDismissal(thread, work)
  if (isDone) refreshArchivedThreadsForEnvironment(thread.environmentId)
  return isDone
}

/** Shared by putting away and taking back, so that the second of two quick presses does nothing. */
const PUT_AWAY = "put away"

export const archiveThread = (thread: ScopedThreadShell): Promise<boolean> =>
  once(PUT_AWAY, thread, async () => {
    tap()
    const title = "无法归档会话"
    if (thread.session?.status === "running" && thread.session.activeTurnId) {
      return refuse(title, "此会话正在运行。请先中断运行后重试。")
    }
    return archivedOrBack(thread, () => ask(thread, threadEnvironment.archive, {}, title, "会话无法归档。"))
  })

export const unarchiveThread = (thread: ScopedThreadShell): Promise<boolean> =>
  once(PUT_AWAY, thread, () => {
    tap()
    return archivedOrBack(thread, () =>
      ask(thread, threadEnvironment.unarchive, {}, "无法取消归档会话", "会话无法取消归档。")
    )
  })

const deleteThread = (thread: ScopedThreadShell): Promise<boolean> =>
  once(PUT_AWAY, thread, () => {
    tap()
    return archivedOrBack(thread, () =>
      ask(thread, threadEnvironment.delete, {}, "无法删除会话", "会话无法删除。")
    )
  })

export const confirmDeleteThread = (thread: ScopedThreadShell): void =>
  showConfirmDialog({
    title: "删除会话？",
    message: `会话 ${thread.title} 将被永久删除，包括其全部历史记录。`,
    confirmText: "删除",
    destructive: true,
    onConfirm: () => void deleteThread(thread)
  })

export const settleThread = (thread: ScopedThreadShell): Promise<boolean> =>
  once(PUT_AWAY, thread, async () => {
    tap()
    const title = "无法收起会话"
    if (!offers(thread, "threadSettlement", title, "收起，请更新服务端后再使用收起。")) return false
    return withThreadDismissal(thread, () =>
      ask(thread, threadEnvironment.settle, {}, title, "会话无法收起。")
    )
  })

export const unsettleThread = (thread: ScopedThreadShell): Promise<boolean> =>
  once(PUT_AWAY, thread, async () => {
    tap()
    const title = "无法取消收起会话"
    if (!offers(thread, "threadSettlement", title, "收起，请更新服务端后再使用收起。")) return false
    return withThreadDismissal(thread, () =>
      ask(thread, threadEnvironment.unsettle, { reason: "user" }, title, "会话无法取消收起。")
    )
  })

const SNOOZE = "snooze"

export const snoozeThread = (thread: ScopedThreadShell, snoozedUntil: string): Promise<boolean> =>
  once(SNOOZE, thread, async () => {
    const title = "无法暂停会话"
    if (!offers(thread, "threadSnooze", title, "暂停，请更新服务端后再使用暂停。")) return false
    if (thread.hasPendingApprovals || thread.hasPendingUserInput) {
      return refuse(title, "此会话正在等待你的处理。请先回应待处理请求，再暂停会话。")
    }
    if (!canSnooze(thread, { now: new Date().toISOString() })) {
      return refuse(title, "此会话仍在启动运行。开始运行后再重试。")
    }
    tap()
    return withThreadDismissal(thread, () =>
      ask(thread, threadEnvironment.snooze, { snoozedUntil }, title, "会话无法暂停。")
    )
  })

export const unsnoozeThread = (thread: ScopedThreadShell): Promise<boolean> =>
  once(SNOOZE, thread, async () => {
    const title = "无法唤醒会话"
    if (!offers(thread, "threadSnooze", title, "暂停，请更新服务端后再唤醒会话。")) return false
    tap()
    return withThreadDismissal(thread, () =>
      ask(thread, threadEnvironment.unsnooze, { reason: "user" }, title, "会话无法唤醒。")
    )
  })

/** Above all that is pinned already, whichever computer it is on. */
const topPinKey = () => {
  const keys = appAtomRegistry
    .get(environmentThreadShells.threadShellsAtom)
    .flatMap(({ pinnedAt, pinOrderKey }) => (pinnedAt && pinOrderKey ? [pinOrderKey] : []))
  return pinOrderKeyBetween(null, keys.toSorted()[0] ?? null)
}

export const pinThread = async (thread: ScopedThreadShell): Promise<boolean> => {
  const title = "无法置顶会话"
  if (!offers(thread, "threadPinning", title, "置顶，请更新服务端后再使用置顶。")) return false
  tap()
  const orderKey = computerCan(thread.environmentId, "threadPinReorder") ? topPinKey() : null
  return ask(thread, threadEnvironment.pin, orderKey === null ? {} : { orderKey }, title, "会话无法置顶。")
}

export const unpinThread = async (thread: ScopedThreadShell): Promise<boolean> => {
  const title = "无法取消置顶会话"
  if (!offers(thread, "threadPinning", title, "置顶，请更新服务端后再取消置顶。")) return false
  tap()
  return ask(thread, threadEnvironment.unpin, {}, title, "会话无法取消置顶。")
}

export const regenerateThreadTitle = async (thread: ScopedThreadShell): Promise<boolean> => {
  if (thread.titleRegeneration) return false
  return once("retitle", thread, async () => {
    const title = "无法重新生成标题"
    if (!offers(thread, "threadTitleRegeneration", title, "重新生成标题，请更新服务端后再试。")) return false
    tap()
    const asked = { regenerateTitle: true } as const
    return ask(thread, threadEnvironment.updateMetadata, asked, title, "会话标题无法重新生成。")
  })
}
