import { expect, it } from "vitest"
import { finalReplies } from "../replies/finalReplies"
import { activity, at, command, linesOf, message, plan } from "../scriptedRun.testing"
import { loadedPlans } from "./proposedPlans"
import { buildThreadFeed, saidIn } from "./threadFeed"

it.each([
  ["right", 0],
  ["three minutes ahead", 180],
  ["three minutes behind", -180]
])("a plan stands below its question, and once, also if the phone's clock is %s", (_, ahead) => {
  const ask = (text: string, second: number) => message("user", text, second + ahead)
  const said = saidIn({
    messages: [
      ask("一", 0),
      // Asked soon after a plan that took long.
      ask("二", 310),
      ask("三", 620),
      message("assistant", "先想想", 621, { turnId: "t3" }),
      message("assistant", "答三", 625, { turnId: "t3" }),
      ask("四", 640),
      message("assistant", "先这样：\n计划四", 645, { turnId: "t4" }),
      ask("五", 660)
    ],
    activities: [],
    plans: [
      plan("计划一", 300, "t1"),
      plan("计划二", 610, "t2"),
      plan("计划三", 623, "t3"),
      plan("计划四", 646, "t4"),
      plan("计划五", 670, null)
    ]
  })
  expect(said.map(({ text }) => text)).toEqual([
    "一",
    "计划一",
    "二",
    "计划二",
    "三",
    "先想想",
    "计划三",
    "答三",
    "四",
    "先这样：\n计划四",
    "五",
    "计划五"
  ])
})

it("a plan stays in view when its turn is folded, whose time ends before somebody has the plan carried out", () => {
  const carriedOut = { ...plan("计划", 8, "t1"), updatedAt: at(3600) }
  const linesWith = (...more: ReadonlyArray<ReturnType<typeof message>>) =>
    linesOf({
      messages: [message("user", "查一下", 0), message("assistant", "先看材料", 1), ...more],
      activities: [command("ls", 3)],
      plans: [carriedOut]
    }).slice(2)
  expect(linesWith()).toEqual(["> 运行了 8 秒", "答：计划"])
  expect(linesWith(message("assistant", "请过目", 9))).toEqual(["> 运行了 9 秒", "答：计划", "答：请过目"])
})

it("a plan of a question that is not loaded waits for it, also if the phone's clock was ahead", () => {
  const [earlier, first, later] = [
    plan("计划一", 100, "t1"),
    plan("计划二", 200, "t2"),
    plan("计划三", 400, "t3")
  ]
  const steps = [activity("tool.completed", 199, {}, { turnId: "t2" })]
  expect(loadedPlans([earlier!, first!, later!], steps, at(300))).toEqual([first, later])
})

const PLAN = "# 计划\n\n1. 核对证据原件\n2. 整理目录"

it.each([
  ["with other spaces", message("assistant", "# 计划\n1.  核对证据原件\n2.  整理目录\n", 3)],
  ["as a quotation", message("assistant", "好：\n> # 计划\n>\n> 1. 核对证据原件\n> 2. 整理目录", 3)],
  ["and is not done yet", message("assistant", "好：\n# 计划\n\n1. 核对证", 3, { streaming: true })]
])("a plan that its agent also writes into a message, %s, stands there alone", (_, answer) => {
  const said = saidIn({
    messages: [message("user", "一", 0), answer],
    activities: [],
    plans: [plan(PLAN, 4)]
  })
  expect(said.map(({ text }) => text)).toEqual(["一", answer.text])
})

it("a short plan does not count as said in an answer that happens to have its words", () => {
  const answer = message("assistant", "先查封，再起诉", 3)
  const said = saidIn({ messages: [answer], activities: [], plans: [plan("再起诉", 4)] })
  expect(said.map(({ text }) => text)).toEqual([answer.text, "再起诉"])
})

it("a plan that is said again stays until the new message has all of it", () => {
  const plans = [plan(PLAN, 2)]
  const activities: [] = []
  const textsWith = (text: string) =>
    buildThreadFeed({
      messages: [message("assistant", text, 3, { id: "answer", streaming: true })],
      activities,
      plans
    }).map((entry) => entry.type === "message" && entry.message.text)
  const begun = PLAN.slice(0, 12)
  expect(textsWith(begun)).toEqual([PLAN, begun])
  expect(textsWith(PLAN)).toEqual([PLAN])
  expect(textsWith(`${PLAN}\n\n请过目`)).toEqual([`${PLAN}\n\n请过目`])
})

it("a plan of no turn can be copied and shared, and stays when the lawyer quotes it in her next question", () => {
  const quoted = message("user", `> ${PLAN}\n第二步谁做`, 9)
  const said = saidIn({ messages: [quoted], activities: [], plans: [plan(PLAN, 2, null)] })
  expect(said.filter(({ id }) => finalReplies(said, null).has(id)).map(({ text }) => text)).toEqual([PLAN])
})

it("what an agent says between its steps is folded also if its last answer is a plan", () => {
  const lines = linesOf({
    messages: [
      message("user", "查一下", 0),
      message("assistant", "先看材料", 1),
      message("assistant", "再查法条", 4),
      message("assistant", PLAN, 9)
    ],
    activities: [command("ls", 3), command("pwd", 6)],
    plans: [plan(PLAN, 8)]
  })
  expect(lines.slice(1)).toEqual(["答：先看材料", "> 运行了 9 秒", `答：${PLAN}`])
})

it("a message with the plan stays in view when its turn is folded", () => {
  const lines = linesOf({
    messages: [
      message("user", "查一下", 0),
      message("assistant", "先看材料", 1),
      message("assistant", PLAN, 4),
      message("assistant", "请过目", 9)
    ],
    activities: [command("ls", 3), command("pwd", 6)],
    plans: [plan(PLAN, 5)]
  })
  expect(lines.slice(1)).toEqual(["答：先看材料", "> 运行了 9 秒", `答：${PLAN}`, "答：请过目"])
})
