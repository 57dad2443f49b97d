import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import type { MenuActionItem } from "../../theme/views/menu/menuActions"
import { canSnooze, SNOOZE_ACTION, type SnoozePreset } from "../sections/snooze"
import type { ThreadListV2Item } from "../sections/threadSections"

/** What a computer could do with conversations and the phone does not offer. */
const VESKORA_DESKTOP_SUPPORTS: Readonly<
  Record<"archiveThread" | "deleteThread" | "runtimeModeSwitch", boolean>
> = { archiveThread: false, deleteThread: false, runtimeModeSwitch: false }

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

export type PrimarySwipe = "settle" | "unsettle" | "archive" | "unsnooze" | null

/** What a long swipe does with the row, and whether it can also be snoozed. */
export const resolveThreadListV2SwipeActions = (
  { snoozed, variant }: RowSection,
  thread: ScopedThreadShell,
  can: RowAbilities,
  now: string
): { readonly primary: PrimarySwipe; readonly secondary: "snooze" | null } => {
  if (snoozed) return { primary: "unsnooze", secondary: null }
  const primary = can.settle
    ? variant === "card"
      ? "settle"
      : "unsettle"
    : VESKORA_DESKTOP_SUPPORTS.archiveThread
      ? "archive"
      : null
  return { primary, secondary: can.snooze && canSnooze(thread, { now }) ? "snooze" : null }
}

export const snoozeMenu = (presets: ReadonlyArray<SnoozePreset>): ReadonlyArray<MenuActionItem> =>
  presets.map(({ id, label, whenLabel }) => ({ id: SNOOZE_ACTION + id, title: label, subtitle: whenLabel }))

const entry = (
  id: string,
  title: string,
  image: SymbolName,
  attributes?: MenuActionItem["attributes"]
): MenuActionItem => ({ id, title, image, attributes })

const PRIMARY_ENTRIES: Readonly<Record<Exclude<PrimarySwipe, null>, MenuActionItem>> = {
  settle: entry("settle", "收起", "checkmark"),
  unsettle: entry("unsettle", "取消收起", "arrow.uturn.backward"),
  unsnooze: entry("unsnooze", "唤醒会话", "clock"),
  archive: entry("archive", "归档", "archivebox")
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
  const { primary, secondary } = resolveThreadListV2SwipeActions(row, thread, can, now)
  const isCard = row.variant === "card"
  const places = [
    entry("move-up", "上移", "arrow.up", { disabled: !canMoveUp }),
    entry("move-down", "下移", "arrow.down", { disabled: !canMoveDown })
  ]
  const order = [entry("arrange", "整理会话…", "line.3.horizontal"), ...(isCard ? places : [])]
  const pin = thread.pinnedAt ? entry("unpin", "取消置顶", "pin.slash") : entry("pin", "置顶", "pin")
  const isRetitled = Boolean(thread.titleRegeneration)
  const retitle = isRetitled ? "正在重新生成…" : "重新生成标题"
  return [
    ...(primary ? [PRIMARY_ENTRIES[primary]] : []),
    ...(isCard && secondary
      ? [{ ...entry("snooze", "暂停", "clock"), subactions: snoozeMenu(presets) }]
      : []),
    ...(can.reorder && !row.snoozed ? order : []),
    ...(can.pin && !row.snoozed ? [pin] : []),
    ...(can.regenerateTitle
      ? [entry("regenerate-title", retitle, "arrow.clockwise", { disabled: isRetitled })]
      : []),
    ...(VESKORA_DESKTOP_SUPPORTS.deleteThread
      ? [entry("delete", "删除", "trash", { destructive: true })]
      : [])
  ]
}

const PRIMARY_LABELS = { settle: "收起", unsettle: "取消收起", unsnooze: "唤醒", archive: "归档" } as const

/** For screen readers: names the actions that they list with the row. */
export const swipeHint = ({
  primary,
  secondary
}: ReturnType<typeof resolveThreadListV2SwipeActions>): string => {
  if (primary === null) return secondary ? "打开会话。可执行暂停操作。" : "打开会话。"
  const label = PRIMARY_LABELS[primary]
  return secondary ? `打开会话。可执行${label}和暂停操作。` : `打开会话。可执行${label}操作。`
}
