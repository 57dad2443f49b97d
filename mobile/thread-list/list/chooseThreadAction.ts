import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { showAlert } from "../../platform/screen/alerts"
import { THREAD_ACTIONS, type ThreadActionId } from "../actions/threadActionTable"
import { snoozeThread } from "../actions/threadListActions"
import { resolveThreadListV2SnoozeMenuSelection, type SnoozePreset } from "../sections/snooze"

const isThreadAction = (event: string): event is ThreadActionId => Object.hasOwn(THREAD_ACTIONS, event)

/** Does what an entry of a row's menu says. */
export const chooseThreadAction = (
  event: string,
  thread: ScopedThreadShell,
  displayedPresets: ReadonlyArray<SnoozePreset>
): void => {
  if (isThreadAction(event)) THREAD_ACTIONS[event].run?.(thread)
  const choice = resolveThreadListV2SnoozeMenuSelection({ event, displayedPresets, now: new Date() })
  if (choice._tag === "selected") void snoozeThread(thread, choice.preset.snoozedUntil)
  if (choice._tag === "expired") showAlert("无法暂停会话", "暂停时间已过，请选择其他时间。")
}
