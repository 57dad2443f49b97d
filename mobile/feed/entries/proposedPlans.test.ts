import { expect, it } from "vitest"
import { at, command, linesOf, message, plan } from "../scriptedRun.testing"
import { saidIn } from "./threadFeed"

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
