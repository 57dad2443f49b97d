import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { threadEnvironment } from "../../connection/environmentThreads"
import { environmentThreadShells } from "../../connection/environmentThreadShells"
import type { KeyUpdate } from "../order/orderKeys"
import { applyPendingThreadOrder, createPendingThreadOrder } from "../order/pendingOrder"
import {
  beginPendingThreadOrder,
  getPendingThreadOrder,
  pendingThreadOrderAtom,
  reportedSection,
  threadDropBusyAtom
} from "../order/pendingThreadOrder"
import {
  canEnterSection,
  createThreadMovePlanner,
  type OrderedSection,
  rowId,
  threadDropLifecycle,
  type ThreadMove,
  type ThreadMovePlanner
} from "../order/threadMoves"
import { capableComputersAtom, computerCan, type ThreadCapability } from "./threadCapabilities"
import { ask, refuse, tap } from "./threadCommand"
import { settleThread, unpinThread, unsettleThread, unsnoozeThread } from "./threadListActions"

const { threadShellsAtom } = environmentThreadShells

const reorderCapability = (section: OrderedSection) =>
  section === "pinned" ? "threadPinReorder" : "threadActiveReorder"

/** Tells which moves a section allows right now. */
export const movePlanner = (section: OrderedSection): ThreadMovePlanner =>
  createThreadMovePlanner({
    ordered: applyPendingThreadOrder(
      reportedSection(section),
      section,
      appAtomRegistry.get(pendingThreadOrderAtom)
    ),
    allThreads: appAtomRegistry.get(threadShellsAtom),
    section,
    reorderableEnvironmentIds: appAtomRegistry.get(capableComputersAtom(reorderCapability(section)))
  })

/** The keys that are still to be given once it is in; null when it did not get in. */
const enter = async (
  thread: ScopedThreadShell,
  section: OrderedSection,
  updates: ReadonlyArray<KeyUpdate>,
  now: string
): Promise<ReadonlyArray<KeyUpdate> | null> => {
  if (section === "pinned") {
    const own = updates.find(({ id }) => id === rowId(thread))
    const pinned = await ask(
      thread,
      threadEnvironment.pin,
      own ? { orderKey: own.orderKey } : {},
      "无法置顶会话",
      "会话无法置顶。"
    )
    // A pin that was there already keeps its key until it is given another.
    return pinned ? updates.filter((update) => update !== own || thread.pinnedAt) : null
  }
  const { unpin, unsettle, unsnooze } = threadDropLifecycle(thread, section, now)
  if (unpin && !(await unpinThread(thread))) return null
  if (unsettle && !(await unsettleThread(thread))) return null
  if (unsnooze && !(await unsnoozeThread(thread))) return null
  return updates
}

const giveKeys = async (
  section: OrderedSection,
  updates: ReadonlyArray<KeyUpdate>,
  isStillWanted: () => boolean
): Promise<boolean> => {
  const isOfPins = section === "pinned"
  const command = isOfPins ? threadEnvironment.reorderPin : threadEnvironment.reorderActive
  // Pins without a key stand below those that have one, active conversations above. Keys are given from the other end,
  // so that a move that breaks off half way, because the app was closed or it lost contact, leaves no row misplaced.
  for (const { id, orderKey } of isOfPins ? updates : updates.toReversed()) {
    if (!isStillWanted()) return false
    const thread = appAtomRegistry.get(threadShellsAtom).find((shell) => rowId(shell) === id)
    if (
      thread !== undefined &&
      !(await ask(thread, command, { orderKey }, "无法移动会话", "会话无法移动。"))
    ) {
      return false
    }
  }
  return true
}

const moveWithin = async (
  thread: ScopedThreadShell,
  section: OrderedSection,
  ordered: ReadonlyArray<ScopedThreadShell>,
  direction: ThreadMove,
  assignments: ReadonlyArray<KeyUpdate>
) => {
  const shown = beginPendingThreadOrder(
    createPendingThreadOrder({ section, ordered, movedId: rowId(thread), direction, assignments })
  )
  const isDone = await giveKeys(section, assignments, shown.isPending)
  if (isDone) shown.complete()
  else shown.cancel()
  return isDone
}

const whileBusy = async (work: () => Promise<boolean>) => {
  appAtomRegistry.set(threadDropBusyAtom, true)
  try {
    return await work()
  } finally {
    appAtomRegistry.set(threadDropBusyAtom, false)
  }
}

/** Gives a conversation another place, which shows before its computer has answered. One move goes on at a time. */
export const moveThread = async (given: ScopedThreadShell, direction: ThreadMove): Promise<boolean> => {
  if (getPendingThreadOrder() !== null || appAtomRegistry.get(threadDropBusyAtom)) return false
  const id = rowId(given)
  const thread = appAtomRegistry.get(threadShellsAtom).find((shell) => rowId(shell) === id)
  if (thread === undefined || thread.archivedAt !== null) return false
  const asked = typeof direction === "string" ? undefined : direction.section
  const section = asked ?? (thread.pinnedAt ? "pinned" : "active")
  if (section === "snoozed") return false
  if (section === "settled") {
    return computerCan(thread.environmentId, "threadSettlement") && whileBusy(() => settleThread(thread))
  }
  if (!computerCan(thread.environmentId, reorderCapability(section))) {
    return refuse("无法移动会话", "这台电脑上的梧岚暂不支持调整会话顺序，请更新服务端后再试。")
  }
  const ordered = reportedSection(section)
  const updates = movePlanner(section)(id, direction)
  if (updates === null) return false
  const now = new Date().toISOString()
  const isInside = ordered.includes(thread)
  const can = (capability: ThreadCapability) => computerCan(thread.environmentId, capability)
  if (!isInside && !canEnterSection(thread, section, now, can)) return false
  tap()
  return whileBusy(async () => {
    if (isInside) return moveWithin(thread, section, ordered, direction, updates)
    const left = await enter(thread, section, updates, now)
    return left !== null && giveKeys(section, left, () => true)
  })
}
