import { expect, it } from "vitest"
import type { BrokenTurn } from "../rows/turnRows"
import { activity, at, linesOf, message } from "../scriptedRun.testing"

// What an agent did stands below the question that led to it.

/** A question that its computer has heard half a second after it was written. */
const asked = (text: string, second: number, more = {}) =>
  message("user", text, second, { createdAt: at(second - 0.5), ...more })
const step = (second: number, turnId: string) =>
  activity("tool.completed", second, { requestKind: "file-read", title: "Read file" }, { turnId })
const stopped = {
  turnId: "t2",
  state: "interrupted",
  startedAt: at(21),
  completedAt: at(23),
  reason: null
} as const

const failed = { ...stopped, turnId: "t1", state: "error", startedAt: at(2), completedAt: at(4) } as const

it.each([
  ["whose computer knows when it heard of them", null],
  ["from a phone whose clock is right", 0],
  ["from one that is three minutes ahead", 180],
  ["from one that is three minutes behind", -180]
])("questions %s have their own runs below them", (_, ahead) => {
  const ask = (text: string, second: number) =>
    ahead === null ? asked(text, second) : message("user", text, second + ahead)
  const messages = [
    ask("一", 1),
    ask("二", 20),
    ask("三", 30),
    message("assistant", "答三", 39, { turnId: "t3" })
  ]
  const brokenTurns = new Map<string, BrokenTurn>([
    ["t1", { ...failed, reason: "余额不足" }],
    ["t2", stopped]
  ])
  const latestTurn = { turnId: "t3", state: "running", startedAt: at(31), completedAt: null } as const
  const lines = (count: number, steps: number) =>
    linesOf({
      messages: messages.slice(0, count),
      activities: [step(3, "t1"), step(33, "t3"), step(41, "t3")].slice(0, steps),
      brokenTurns,
      latestTurn
    })
  const earlier = ["我：一", "> 运行了 2 秒", "— 余额不足", "我：二", "— 你停止了这次运行", "我：三"]
  expect(lines(3, 1)).toEqual([...earlier, "~ 思考中"])
  expect(lines(3, 2)).toEqual([...earlier, "· ~ 读取文件"])
  expect(lines(4, 3)).toEqual([...earlier, "· 读取文件", "答：答三", "· ~ 读取文件"])
})

it("a run that was stopped at once stays under its question when the next is asked", () => {
  const messages = [asked("一", 1), message("assistant", "答一", 9), asked("二", 20), asked("三", 30)]
  const lines = linesOf({ messages, latestTurn: stopped, brokenTurns: new Map([["t2", stopped]]) })
  expect(lines).toEqual(["我：一", "答：答一", "我：二", "— 你停止了这次运行", "我：三"])
})

it("a failure stands under today's question also where a phone that is seconds ahead got no answer before", () => {
  const day = 86_400
  const messages = [message("user", "昨天", 20), message("user", "今天", day + 20)]
  const today = { ...failed, startedAt: at(day + 1), completedAt: at(day + 4) }
  const told = { latestTurn: today, brokenTurns: new Map([["t1", { ...today, reason: "余额不足" }]]) }
  expect(linesOf({ messages, ...told })).toEqual(["我：昨天", "我：今天", "— 余额不足"])
})

it("each of several tries at one question stands where it was made", () => {
  const failedAt = (second: number) => ({ ...failed, startedAt: at(second), completedAt: at(second + 2) })
  const first = { ...failedAt(21), turnId: "first", reason: "余额不足" }
  const again = { ...failedAt(60), turnId: "again", reason: "网络不通" }
  const talk = [asked("一", 1), message("assistant", "答一", 9), asked("二", 20)]
  const answer = message("assistant", "答二", 40, { turnId: "t2" })
  const lines = (more: typeof talk, ...broken: ReadonlyArray<BrokenTurn>) =>
    linesOf({
      messages: [...talk, ...more],
      brokenTurns: new Map(broken.map((turn) => [turn.turnId, turn]))
    }).slice(2)
  expect(lines([answer], first)).toEqual(["我：二", "— 余额不足", "答：答二"])
  expect(lines([answer, asked("三", 90)], again)).toEqual(["我：二", "答：答二", "— 网络不通", "我：三"])
  // What is said to an agent at work is no question of its own: the second try still belongs to "二".
  const meanwhile = asked("快点", 30, { veskora: { steering: true } })
  expect(lines([meanwhile, answer], again)).toEqual(["我：二", "我：快点", "答：答二", "— 网络不通"])
})

it("a run that is stopped after something was said to it has ended below that", () => {
  const meanwhile = asked("快点", 22, { veskora: { steering: true } })
  const told = { latestTurn: stopped, brokenTurns: new Map([["t2", stopped]]) }
  const said = [asked("二", 20), message("assistant", "先看", 21, { turnId: "t2" }), meanwhile]
  expect(linesOf({ messages: said, ...told })).toEqual([
    "我：二",
    "答：先看",
    "我：快点",
    "— 你在 2 秒后停止了运行"
  ])
  expect(linesOf({ messages: [said[0]!, meanwhile], ...told }).at(-1)).toBe("— 你停止了这次运行")
})

it("what is said to a second run leaves the steps before it where they are", () => {
  const meanwhile = { veskora: { steering: true } }
  const messages = [
    asked("一", 1),
    asked("二", 5, meanwhile),
    message("assistant", "答一", 9),
    asked("快点", 20, meanwhile)
  ]
  const latestTurn = { turnId: "t2", state: "running", startedAt: at(10), completedAt: null } as const
  expect(linesOf({ messages, activities: [step(12, "t2")], latestTurn })).toEqual([
    "我：一",
    "我：二",
    "答：答一",
    "· 读取文件",
    "我：快点",
    "~ 思考中"
  ])
})

it("a run that failed at what was said to the one before it does not move to the next question", () => {
  const meanwhile = message("user", "快点", 5, { veskora: { steering: true } })
  const messages = [message("user", "一", 1), meanwhile, message("assistant", "答一", 9)]
  const brokenTurns = new Map([
    ["t2", { ...failed, turnId: "t2", startedAt: null, completedAt: at(12), reason: "余额不足" }]
  ])
  const next = message("user", "二", 12 + 2 * 3600)
  expect(linesOf({ messages: [...messages, next], brokenTurns }).slice(2)).toEqual([
    "答：答一",
    "— 余额不足",
    "我：二"
  ])
})

it("where a long thread is loaded from the middle of a run, the next question does not get its steps", () => {
  const meanwhile = asked("快点", 22, { veskora: { steering: true } })
  const told = { activities: [step(23, "t2")], brokenTurns: new Map([["t2", stopped]]) }
  const lines = linesOf({ messages: [meanwhile, asked("三", 30)], ...told })
  expect(lines).toEqual(["我：快点", "> 你在 2 秒后停止了运行", "我：三"])
})

it("work in the background stays under the question that began it", () => {
  const messages = [
    asked("一", 1),
    message("assistant", "答一", 9),
    asked("二", 20),
    message("assistant", "答二", 30, { turnId: "t2" })
  ]
  const task = { taskId: "index", summary: "整理索引" }
  const activities = [
    activity("task.progress", 3, task),
    activity("task.completed", 25, { ...task, summary: "索引已更新", status: "completed" }, { turnId: "t2" })
  ]
  expect(
    linesOf({ messages, activities, expandedTurnIds: new Set(["t1", "t2"]) }).map((line) =>
      line.replace(/运行了.*/, "…")
    )
  ).toEqual(["我：一", "v …", "· 索引已更新", "答：答一", "我：二", "答：答二"])
})
