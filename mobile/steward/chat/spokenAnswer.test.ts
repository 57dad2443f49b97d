import { expect, it } from "vitest"
import { spokenAnswer } from "./spokenAnswer"

it("says an answer as it stands on the screen, with the rows of its brief and without notes for the computer", () => {
  const brief = {
    title: "今天的两件事",
    items: [{ lead: "4", unit: "万", text: "代理费到期" }, "判决书已经归卷"]
  }
  const answer = [
    "最急的是**周一**的庭。",
    `\`\`\`veskora:brief\n${JSON.stringify(brief)}\n\`\`\``,
    '```veskora:case_hint\n{"projectId":"a"}\n```'
  ].join("\n\n")
  expect(spokenAnswer(answer).split("\n")).toEqual([
    "最急的是周一的庭。",
    "今天的两件事",
    "4万 代理费到期",
    "事项 判决书已经归卷"
  ])
})
