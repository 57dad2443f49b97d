import { showAlert } from "../../platform/screen/alerts"
import { dayLabel, localDateKey } from "../../theme/time/calendarDate"
import { momentLabel } from "../../theme/time/momentLabel"
import { operationOf } from "./operation"
import { type AskedCommands, isTick, type OfflineOperation, type QueuedOfflineCommand } from "./queuedCommand"

const NAMES: Readonly<Record<OfflineOperation, string>> = {
  "assistant.answer": "给律师助理的回答",
  "assistant.decide": "给律师助理的决定",
  "assistant.sendPrompt": "发给律师助理的话",
  "workbench.completeEvent": "日程的勾选",
  "workbench.completeTask": "待办的勾选",
  "workbench.createEvent": "新日程",
  "workbench.createTask": "新待办"
}

/** What the lawyer wrote, chose or pressed. The alert repeats it, because no screen may show it any more. */
const wordsOf = (command: QueuedOfflineCommand, today: string): string => {
  const { op, payload } = operationOf(command)
  const { title = "" } = command
  switch (op) {
    case "workbench.createEvent": {
      const when = `${dayLabel(payload.date, today)} ${payload.time ?? "全天"}`
      return [when, payload.title, payload.location].filter(Boolean).join("\n")
    }
    case "workbench.createTask":
      return payload.dueOn === null
        ? payload.title
        : `${payload.title}\n${dayLabel(payload.dueOn, today)} 到期`
    case "workbench.completeEvent":
    case "workbench.completeTask":
      return `${payload.completed ? "标记完成" : "重新打开"}：${title || "一项待办"}`
    case "assistant.sendPrompt":
      return payload.text
    case "assistant.answer":
      return [title, payload.text].filter(Boolean).join("\n")
    case "assistant.decide":
      return title
  }
}

const askAboutSeveral = (commands: ReadonlyArray<QueuedOfflineCommand>): Promise<boolean> =>
  new Promise((answer) => {
    const now = Date.now()
    const lines = commands.map((command) => {
      const words = wordsOf(command, localDateKey(new Date(now)))
      return `${momentLabel(command.createdAt, now)} ${words}`
    })
    showAlert(`这 ${lines.length} 处勾选现在还要办吗？`, ["电脑一直没有确认。", ...lines].join("\n\n"), [
      { text: "都不用了", onPress: () => answer(false) },
      { text: "现在都办", onPress: () => answer(true) }
    ])
  })

/**
 * Tells of a command that was given up, or of all that are old, whichever screen is open by then. Resolves with whether
 * they are to go out all the same. Going back is no answer where the lawyer's words would be gone with it.
 */
export const askLawyer = ([command, ...others]: AskedCommands): Promise<boolean> => {
  if (others.length > 0) return askAboutSeveral([command, ...others])
  return new Promise((answer) => {
    const { createdAt, givenUp, isAsked, op } = command
    const now = Date.now()
    const words = wordsOf(command, localDateKey(new Date(now)))
    const letGo = { text: "不用了", onPress: () => answer(false) }
    const say = (title: string, reason: string, again: string) =>
      showAlert(title, [reason, words].filter(Boolean).join("\n\n"), [
        letGo,
        { text: again, onPress: () => answer(true) }
      ])
    if (givenUp === undefined) {
      say("现在还要办吗？", `${momentLabel(createdAt, now)} 按下的，电脑一直没有确认。`, "现在办")
    } else if (givenUp === null) {
      say("没有成功", `${NAMES[op]}没能送到电脑。`, "再试一次")
    } else {
      // For dates and questions, the phone has already checked whether the computer has them.
      const isOfCard = op === "assistant.answer" || op === "assistant.decide"
      const title = isAsked === true && isOfCard ? "请核对一下" : "没有成功"
      // Ticks and cards are still on the screen, and can be pressed again there.
      const isPressed = isTick(command) || op === "assistant.decide"
      if (!isPressed) return say(title, givenUp, "再试一次")
      showAlert(title, [givenUp, words].filter(Boolean).join("\n\n"), [{ ...letGo, text: "好" }])
    }
  })
}
