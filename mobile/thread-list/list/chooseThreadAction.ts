import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { moveThread } from "../actions/moveThread"
import { refuse } from "../actions/threadCommand"
import {
  archiveThread,
  confirmDeleteThread,
  pinThread,
  regenerateThreadTitle,
  settleThread,
  snoozeThread,
  unpinThread,
  unsettleThread,
  unsnoozeThread
} from "../actions/threadListActions"
import { threadArrangementOpenAtom } from "../arrangement/arrangementOpen"
import { resolveThreadListV2SnoozeMenuSelection, type SnoozePreset } from "../sections/snooze"

const ACTIONS: Readonly<Record<string, (thread: ScopedThreadShell) => unknown>> = {
  settle: settleThread,
  unsettle: unsettleThread,
  unsnooze: unsnoozeThread,
  pin: pinThread,
  unpin: unpinThread,
  archive: archiveThread,
  delete: confirmDeleteThread,
  "regenerate-title": regenerateThreadTitle,
  "move-up": (thread) => moveThread(thread, "up"),
  "move-down": (thread) => moveThread(thread, "down"),
  arrange: () => appAtomRegistry.set(threadArrangementOpenAtom, true)
}

/** Does what an entry of a row's menu says. */
export const chooseThreadAction = (
  event: string,
  thread: ScopedThreadShell,
  displayedPresets: ReadonlyArray<SnoozePreset>
): void => {
  ACTIONS[event]?.(thread)
  const choice = resolveThreadListV2SnoozeMenuSelection({ event, displayedPresets, now: new Date() })
  if (choice._tag === "selected") void snoozeThread(thread, choice.preset.snoozedUntil)
  if (choice._tag === "expired") refuse("无法暂停会话", "暂停时间已过，请选择其他时间。")
}
