import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { threadArrangementOpenAtom } from "../arrangement/arrangementOpen"
import { moveThread } from "./moveThread"
import {
  archiveThread,
  confirmDeleteThread,
  pinThread,
  regenerateThreadTitle,
  settleThread,
  unpinThread,
  unsettleThread,
  unsnoozeThread
} from "./threadListActions"

interface ThreadAction {
  /** The text on the button behind the row. Screen readers also read it out with the row. */
  readonly label: string
  /** The text in the menu, which has room for more. */
  readonly title?: string
  readonly icon: SymbolName
  /** What a screen reader calls the button, for a conversation of this title. */
  readonly spoken?: (title: string) => string
  /** Carries the action out. Null if the user first chooses from a menu of its own. */
  readonly run: ((thread: ScopedThreadShell) => unknown) | null
}

const TABLE = {
  settle: { label: "收起", icon: "checkmark", run: settleThread },
  unsettle: { label: "取消收起", icon: "arrow.uturn.backward", run: unsettleThread },
  unsnooze: {
    label: "唤醒",
    title: "唤醒会话",
    icon: "clock",
    spoken: (title) => `立即唤醒${title}`,
    run: unsnoozeThread
  },
  archive: { label: "归档", icon: "archivebox", run: archiveThread },
  snooze: { label: "暂停", icon: "clock", spoken: (title) => `选择暂停${title}的时间`, run: null },
  arrange: {
    label: "整理会话…",
    icon: "line.3.horizontal",
    run: () => appAtomRegistry.set(threadArrangementOpenAtom, true)
  },
  "move-up": { label: "上移", icon: "arrow.up", run: (thread) => moveThread(thread, "up") },
  "move-down": { label: "下移", icon: "arrow.down", run: (thread) => moveThread(thread, "down") },
  pin: { label: "置顶", icon: "pin", run: pinThread },
  unpin: { label: "取消置顶", icon: "pin.slash", run: unpinThread },
  "regenerate-title": { label: "重新生成标题", icon: "arrow.clockwise", run: regenerateThreadTitle },
  delete: { label: "删除", icon: "trash", run: confirmDeleteThread }
} satisfies Readonly<Record<string, ThreadAction>>

export type ThreadActionId = keyof typeof TABLE

/** What can be done with a conversation of the list. When it is offered, and where, is said in `../rows/threadMenu.ts`. */
export const THREAD_ACTIONS: Readonly<Record<ThreadActionId, ThreadAction>> = TABLE
