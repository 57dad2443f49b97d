import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import { VESKORA_DESKTOP_SUPPORTS } from "../../connection/computers/desktopSupports"
import type { MenuActionItem } from "../../theme/views/menu/menuActions"
import { THREAD_ACTIONS, type ThreadActionId } from "../actions/threadActionTable"
import { canSnooze, SNOOZE_ACTION, type SnoozePreset } from "../sections/snooze"
import type { ThreadListV2Item } from "../sections/threadSections"

/** What can be done with one conversation right now. */
interface RowAbilities {
  readonly settle: boolean
  readonly snooze: boolean
  readonly pin: boolean
  readonly reorder: boolean
  readonly regenerateTitle: boolean
}

export const rowAbilities = (
  capabilities: ExecutionEnvironmentCapabilities | undefined,
  { pinnedAt }: ScopedThreadShell
): RowAbilities => ({
  settle: capabilities?.threadSettlement === true,
  snooze: capabilities?.threadSnooze === true,
  pin: capabilities?.threadPinning === true,
  reorder: (pinnedAt ? capabilities?.threadPinReorder : capabilities?.threadActiveReorder) === true,
  regenerateTitle: capabilities?.threadTitleRegeneration === true
})

type RowSection = Pick<ThreadListV2Item, "snoozed" | "variant">

/** What the buttons behind the row do. A long swipe does the first, unless that asks for something. */
export const resolveThreadListV2SwipeActions = (
  { snoozed, variant }: RowSection,
  thread: ScopedThreadShell,
  can: RowAbilities,
  now: string
): ReadonlyArray<ThreadActionId> => {
  if (snoozed) return ["unsnooze"]
  const actions: Array<ThreadActionId> = []
  if (can.settle) actions.push(variant === "card" ? "settle" : "unsettle")
  else if (VESKORA_DESKTOP_SUPPORTS.archiveThread) actions.push("archive")
  if (can.snooze && canSnooze(thread, { now })) actions.push("snooze")
  return actions
}

export const snoozeMenu = (presets: ReadonlyArray<SnoozePreset>): ReadonlyArray<MenuActionItem> =>
  presets.map(({ id, label, whenLabel }) => ({ id: SNOOZE_ACTION + id, title: label, subtitle: whenLabel }))

const entry = (id: ThreadActionId, more: Partial<MenuActionItem> = {}): MenuActionItem => {
  const { icon, label, title = label } = THREAD_ACTIONS[id]
  return { id, title, image: icon, ...more }
}

/** Everything that can be done with a row, including what a swipe offers. */
export const buildThreadMenu = ({
  can,
  canMoveDown,
  canMoveUp,
  now,
  presets,
  row,
  thread
}: {
  readonly thread: ScopedThreadShell
  readonly row: RowSection
  readonly can: RowAbilities
  readonly canMoveUp: boolean
  readonly canMoveDown: boolean
  readonly presets: ReadonlyArray<SnoozePreset>
  readonly now: string
}): ReadonlyArray<MenuActionItem> => {
  const isCard = row.variant === "card"
  const swiped = resolveThreadListV2SwipeActions(row, thread, can, now)
  const places = [
    entry("move-up", { attributes: { disabled: !canMoveUp } }),
    entry("move-down", { attributes: { disabled: !canMoveDown } })
  ]
  const retitling = { title: "正在重新生成…", attributes: { disabled: true } }
  return [
    ...swiped.filter((id) => id !== "snooze").map((id) => entry(id)),
    ...(isCard && swiped.includes("snooze") ? [entry("snooze", { subactions: snoozeMenu(presets) })] : []),
    ...(can.reorder && !row.snoozed ? [entry("arrange"), ...(isCard ? places : [])] : []),
    ...(can.pin && !row.snoozed ? [entry(thread.pinnedAt ? "unpin" : "pin")] : []),
    ...(can.regenerateTitle ? [entry("regenerate-title", thread.titleRegeneration ? retitling : {})] : []),
    ...(VESKORA_DESKTOP_SUPPORTS.deleteThread ? [entry("delete", { attributes: { destructive: true } })] : [])
  ]
}

/** For screen readers: names the actions that they list with the row. */
export const swipeHint = (actions: ReadonlyArray<ThreadActionId>): string => {
  if (actions.length === 0) return "打开会话。"
  const labels = actions.map((id) => THREAD_ACTIONS[id].label).join("、")
  return `打开会话。可执行${labels.replace(/、(?=[^、]*$)/, "和")}操作。`
}
