import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { environmentThreadShells } from "../../connection/environmentThreadShells"
import { onceAtATime } from "../../connection/underWay"
import { showAlert } from "../../platform/screen/alerts"
import { changeThreads, type NewThreadChange } from "../changes/changeThreads"
import { orderedSection } from "../order/orderedSection"
import type { KeyUpdate } from "../order/orderKeys"
import {
  canEnterSection,
  createThreadMovePlanner,
  type OrderedSection,
  rowId,
  threadDropLifecycle,
  type ThreadMove,
  type ThreadMovePlanner
} from "../order/threadMoves"
import { tap } from "./tap"
import { capableComputersAtom, computerCan, type ThreadCapability } from "./threadCapabilities"
import { settleThread } from "./threadListActions"

const shells = () => appAtomRegistry.get(environmentThreadShells.threadShellsAtom)

const reorderCapability = (section: OrderedSection) =>
  section === "pinned" ? "threadPinReorder" : "threadActiveReorder"

/** Tells which moves a section allows right now. */
export const movePlanner = (section: OrderedSection): ThreadMovePlanner =>
  createThreadMovePlanner({
    ordered: orderedSection(section),
    allThreads: shells(),
    section,
    reorderableEnvironmentIds: appAtomRegistry.get(capableComputersAtom(reorderCapability(section)))
  })

/** The changes that let a conversation enter a section: a snoozed one is woken, for example. */
const entering = (
  thread: ScopedThreadShell,
  section: OrderedSection,
  now: string,
  own: KeyUpdate | undefined
): ReadonlyArray<NewThreadChange> => {
  const { pin, unpin, unsettle, unsnooze } = threadDropLifecycle(thread, section, now)
  return [
    ...(pin ? [{ thread, does: "pin", ...(own && { orderKey: own.orderKey }) } as const] : []),
    ...(unpin ? [{ thread, does: "unpin" } as const] : []),
    ...(unsettle ? [{ thread, does: "unsettle" } as const] : []),
    ...(unsnooze ? [{ thread, does: "unsnooze" } as const] : [])
  ]
}

const givingKeys = (
  section: OrderedSection,
  updates: ReadonlyArray<KeyUpdate>
): ReadonlyArray<NewThreadChange> => {
  const threads = new Map<string, ScopedThreadShell>(shells().map((shell) => [rowId(shell), shell]))
  const isOfPins = section === "pinned"
  // Pins without a key stand below those that have one, active conversations above. Keys are given from the other end,
  // so that other devices see no row misplaced while a computer has heard of half of them.
  return (isOfPins ? updates : updates.toReversed()).flatMap(({ id, orderKey }) => {
    const thread = threads.get(id)
    return thread ? [{ thread, does: isOfPins ? "reorderPin" : "reorderActive", orderKey }] : []
  })
}

const move = async (given: ScopedThreadShell, direction: ThreadMove): Promise<void> => {
  const id = rowId(given)
  const thread = shells().find((shell) => rowId(shell) === id)
  if (thread === undefined || thread.archivedAt !== null) return
  const asked = typeof direction === "string" ? undefined : direction.section
  const section = asked ?? (thread.pinnedAt ? "pinned" : "active")
  if (section === "snoozed") return
  if (section === "settled") {
    return computerCan(thread.environmentId, "threadSettlement") ? settleThread(thread) : undefined
  }
  if (!computerCan(thread.environmentId, reorderCapability(section))) {
    return showAlert("无法移动会话", "这台电脑上的梧岚暂不支持调整会话顺序，请更新服务端后再试。")
  }
  const updates = movePlanner(section)(id, direction)
  if (updates === null) return
  const now = new Date().toISOString()
  const isInside = orderedSection(section).includes(thread)
  const can = (capability: ThreadCapability) => computerCan(thread.environmentId, capability)
  if (!isInside && !canEnterSection(thread, section, now, can)) return
  tap()
  const own = updates.find((update) => update.id === id)
  // A pin that was there already keeps its key until it is given another.
  const isGiven = !isInside && section === "pinned" && !thread.pinnedAt
  await changeThreads([
    ...(isInside ? [] : entering(thread, section, now, own)),
    ...givingKeys(section, isGiven ? updates.filter((update) => update !== own) : updates)
  ])
}

/** Moves a conversation to another place. A press that comes before the move shows does nothing. */
export const moveThread = async (thread: ScopedThreadShell, direction: ThreadMove): Promise<void> =>
  void (await onceAtATime("move conversation", () => move(thread, direction)))
