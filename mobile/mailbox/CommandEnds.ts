import { useEffect } from "react"
import { showAlert } from "../platform/screen/alerts"
import type { OfflineOperation } from "./commands/commandOutbox"
import { subscribeCommandEnds } from "./commands/offlineCommands"

const NAMES: Readonly<Record<OfflineOperation, string>> = {
  "assistant.answer": "给律师助理的回答",
  "assistant.decide": "给律师助理的决定",
  "assistant.sendPrompt": "发给律师助理的话",
  "workbench.completeEvent": "日程的勾选",
  "workbench.completeTask": "待办的勾选",
  "workbench.createEvent": "新日程",
  "workbench.createTask": "新待办"
}

/** Says what will never be done after all, whichever screen is open by then. */
export default function CommandEnds() {
  useEffect(
    () =>
      subscribeCommandEnds(({ op }, end) => {
        if (end.isDone) return
        showAlert("没有成功", end.reason ?? `${NAMES[op]}没能送到电脑，请重新操作一次。`, [{ text: "好" }])
      }),
    []
  )
  return null
}
