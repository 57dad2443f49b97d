import { useEffect } from "react"
import { showAlert } from "../platform/screen/alerts"
import type { OperationInput } from "./commands/callComputer"
import type { OfflineCommand, OfflineOperation, Refusal } from "./commands/commandOutbox"
import { subscribeCommandEnds } from "./commands/offlineCommands"
import { decide } from "./decisions"

const NAMES: Readonly<Record<OfflineOperation, string>> = {
  "assistant.answer": "给律师助理的回答",
  "assistant.decide": "给律师助理的决定",
  "assistant.sendPrompt": "发给律师助理的话",
  "workbench.completeEvent": "日程的勾选",
  "workbench.completeTask": "待办的勾选",
  "workbench.createEvent": "新日程",
  "workbench.createTask": "新待办"
}

const tellFailure = (message: string) => showAlert("没有成功", message, [{ text: "好" }])

const repeat = async ({ environmentId, op, payload }: OfflineCommand) => {
  const decided = await decide({ environmentId, op, payload: payload as OperationInput<typeof op> })
  if (!decided.ok) tellFailure(decided.message)
}

const tellEnd = (command: OfflineCommand, refusal: Refusal | null) => {
  if (refusal?.isLate === true) {
    showAlert("现在还要办吗？", refusal.reason, [
      { text: "不用了", style: "cancel" },
      { text: "现在办", onPress: () => void repeat(command) }
    ])
  } else tellFailure(refusal?.reason ?? `${NAMES[command.op]}没能送到电脑，请重新操作一次。`)
}

/** Says what will never be done after all, whichever screen is open by then. */
export default function CommandEnds() {
  useEffect(
    () =>
      subscribeCommandEnds((command, end) => {
        if (!end.isDone) tellEnd(command, end.refusal)
      }),
    []
  )
  return null
}
