import { describe, expect, it } from "vitest"
import {
  activity,
  at,
  command,
  completed,
  linesOf,
  message,
  product,
  rowsOf,
  running
} from "../scriptedRun.testing"
import { LIVE_ACTIVITY_ROW_ID } from "./threadFeedRow"

const ask = message("user", "查一下", 0)
const read = (path: string, second: number) =>
  activity("tool.completed", second, { toolCallId: path, requestKind: "file-read", title: "Read file" })
const change = (path: string, second: number, more: object = {}) =>
  activity("tool.completed", second, {
    itemType: "file_change",
    toolCallId: path,
    title: "Edit",
    data: { changes: [{ path }] },
    ...more
  })
const search = (second: number, more: object = {}) => product("web.search", "检索网页", second, { ...more })

describe("a run, as it goes on", () => {
  const steps = [
    activity("tool.updated", 2, {
      toolCallId: "a",
      status: "running",
      data: { command: "bash -lc 'git log'" }
    }),
    activity("tool.completed", 3, { toolCallId: "a", data: { command: "bash -lc 'git log'" } }),
    read("借条.pdf", 4)
  ]
  const live = (count: number, ...said: ReadonlyArray<string>) =>
    linesOf({
      messages: [ask, ...said.map((text, index) => message("assistant", text, 5 + index))],
      activities: steps.slice(0, count),
      latestTurn: running
    })

  it("shows one live row, whatever the agent is at", () => {
    expect(live(0)).toEqual(["我：查一下", "~ 思考中"])
    expect(live(1)).toEqual(["我：查一下", "· ~ 正在运行 git"])
    expect(live(3)).toEqual(["我：查一下", "· ~ 读取文件"])
    expect(live(3, "找到了")).toEqual(["我：查一下", "· 运行了 1 条命令和读了 1 个文件", "答：找到了"])
  })

  it.each([
    ["", 10, "7 秒"],
    [", also from a phone whose clock is ahead", 12, "6 秒"],
    [", also from one that is an hour ahead", 3600, "6 秒"]
  ])("stands below its question%s", (_, askedAt, duration) => {
    const turn = { turnId: "t2" }
    const messages = [ask, message("assistant", "找到了", 9), message("user", "还有呢", askedAt)]
    const activities = [11, 13].map((second) =>
      activity("tool.completed", second, { requestKind: "file-read", title: "Read file" }, turn)
    )
    const asked = ["我：查一下", "答：找到了", "我：还有呢"]
    const latestTurn = { ...running, ...turn }
    expect(linesOf({ messages, activities, latestTurn })).toEqual([...asked, "· ~ 读取文件"])
    const told = [
      message("user", "快点", 12, { veskora: { steering: true } }),
      message("assistant", "还有两份", 17, turn)
    ]
    expect(linesOf({ messages: [...messages, ...told], activities })).toEqual([
      ...asked,
      `> 运行了 ${duration}`,
      "我：快点",
      "答：还有两份"
    ])
  })

  it("folds a turn that has ended under its time, but its first and last reply", () => {
    const ended = {
      messages: [ask, message("assistant", "先看材料", 1), message("assistant", "好了", 9)],
      activities: steps,
      latestTurn: completed(120)
    }
    expect(linesOf(ended)).toEqual(["我：查一下", "答：先看材料", "> 运行了 2 分钟", "答：好了"])
    expect(linesOf({ ...ended, expandedTurnIds: new Set(["t1"]) })).toEqual([
      "我：查一下",
      "答：先看材料",
      "v 运行了 2 分钟",
      "· 运行了 1 条命令和读了 1 个文件",
      "答：好了"
    ])
    // For an earlier turn, only its messages tell how long it took.
    expect(linesOf({ ...ended, latestTurn: null })[2]).toBe("> 运行了 9 秒")
  })

  it("shows a question once that was asked again because no answer came", () => {
    const again = message("user", "查一下", 5)
    const messages = [
      ask,
      message("assistant", "", 1),
      again,
      message("assistant", "找到了", 9, { turnId: "t2" })
    ]
    expect(linesOf({ messages })).toEqual(["我：查一下", "答：找到了"])
    // Somebody who says it twice is heard twice.
    expect(linesOf({ messages: [ask, again] })).toEqual(["我：查一下", "我：查一下"])
  })

  it("keeps the thread's order where a question waited for a connection", () => {
    const of = (turnId: string) => ({ turnId })
    const look = (second: number, turnId: string) =>
      activity("tool.completed", second, { requestKind: "file-read", title: "Read file" }, of(turnId))
    const conversation = (arrived: Record<string, unknown>) => ({
      messages: [
        message("user", "能起诉李四吗？", 100),
        message("assistant", "不能，时效已过。", 110, of("t1")),
        message("user", "能起诉王五吗？", -3600, arrived),
        message("assistant", "可以。", 210, of("t2"))
      ],
      activities: [look(105, "t1"), look(112, "t1"), look(205, "t2")]
    })
    const talk = ["我：能起诉李四吗？", "答：不能，时效已过。", "我：能起诉王五吗？", "答：可以。"]
    const said = (lines: ReadonlyArray<string>) => lines.filter((line) => !line.startsWith(">"))
    const lines = linesOf(conversation({ updatedAt: at(200) }))
    expect(said(lines)).toEqual(talk)
    expect(lines.at(-2)).toBe("> 运行了 10 秒")
    // Some computers only know when the question was written, long before the agent began.
    const written = linesOf(conversation({}))
    expect(said(written)).toEqual(talk)
    expect(written.at(-2)).toBe("> 运行了 5 秒")
  })

  it("leaves a turn that broke off without a word above the questions after it", () => {
    const messages = [
      ask,
      message("user", "还有呢", 20),
      message("assistant", "没有了", 30, { turnId: "t2" }),
      message("user", "再查", 40)
    ]
    const lines = linesOf({ messages, activities: [read("借条.pdf", 5)] })
    expect(lines.at(-1)).toBe("我：再查")
  })

  it("keeps it where the computer's clock was set back", () => {
    const again = { turnId: "t2" }
    const messages = [
      message("user", "查一下", 1000),
      message("assistant", "找到了", 1010),
      message("user", "还有呢", 20),
      message("assistant", "还有两份", 30, again)
    ]
    const activities = [activity("tool.completed", 25, { requestKind: "file-read" }, again)]
    expect(linesOf({ messages, activities })).toEqual([
      "我：查一下",
      "答：找到了",
      "我：还有呢",
      "> 运行了 10 秒",
      "答：还有两份"
    ])
  })

  it("says how a turn broke off, also once the next question is asked", () => {
    const said = [ask, message("assistant", "先看", 1)]
    const broken = { ...completed(3), state: "interrupted", reason: null } as const
    const of = (turn: object) => new Map([["t1", { ...broken, ...turn }]])
    const stopped = { messages: said, latestTurn: broken, brokenTurns: of({}) }
    expect(linesOf(stopped)).toEqual(["我：查一下", "答：先看", "— 你在 3 秒后停止了运行"])
    expect(linesOf({ ...stopped, activities: steps })).toEqual([
      "我：查一下",
      "答：先看",
      "> 你在 3 秒后停止了运行"
    ])
    const failed = { ...broken, state: "error", reason: "余额不足" } as const
    const report = activity("runtime.error", 2, { message: "余额不足" }, { tone: "error" })
    expect(
      linesOf({ ...stopped, activities: [report], latestTurn: failed, brokenTurns: of(failed) })
    ).toEqual(["我：查一下", "答：先看", "> 运行了 3 秒", "— 余额不足"])
    const next = { ...running, turnId: "t2" }
    const asked = message("user", "再查", 20)
    expect(
      linesOf({
        messages: [...said, asked],
        latestTurn: next,
        brokenTurns: of({ state: "error", reason: "余额不足" })
      })
    ).toEqual(["我：查一下", "答：先看", "— 余额不足", "我：再查", "~ 思考中"])
    // The agent had not said a word before it was stopped.
    expect(
      linesOf({ messages: [ask, asked], latestTurn: next, brokenTurns: of({ reason: "电脑重新启动" }) })
    ).toEqual(["我：查一下", "— 电脑重新启动", "我：再查", "~ 思考中"])
  })
})

it("a closed fold tells what failed in it, but for commands", () => {
  const failed = { status: "failed" }
  const activities = [command("make", 1, failed), change("起诉状", 2, failed), change("起诉状", 3)]
  const messages = [ask, message("assistant", "改好了", 4)]
  expect(linesOf({ messages, activities, latestTurn: completed(4) })).toEqual([
    "我：查一下",
    "> 运行了 4 秒 · 1 项失败",
    "答：改好了"
  ])
})

describe("the line of a run", () => {
  const settled = (...activities: ReadonlyArray<ReturnType<typeof activity>>) =>
    linesOf({ activities, latestTurn: completed(60), expandedTurnIds: new Set(["t1"]) }).filter(
      (line) => !line.startsWith("v")
    )

  it.each([
    [
      "counts files, not changes",
      [
        activity("tool.completed", 1, {
          itemType: "file_change",
          toolCallId: "a",
          data: { changes: [{ path: "a" }, { path: "b" }] }
        }),
        activity("tool.completed", 2, {
          itemType: "file_change",
          toolCallId: "b",
          data: { changes: [{ path: "b" }, { path: "c" }] }
        })
      ],
      "· 改了 3 个文件"
    ],
    [
      "names integrations",
      [
        activity("tool.completed", 1, {
          toolCallId: "a",
          toolSource: { key: "m", name: "Mail", kind: "integration" }
        }),
        read("b", 2)
      ],
      "· 用了 Mail 集成和读了 1 个文件"
    ],
    ["counts what the product's own agent did", [search(1), search(2), search(3)], "· 已检索 · 共 3 步"],
    [
      "tells what was left undone",
      [search(1), search(2, { status: "stopped" })],
      "· □ 已检索 · 共 2 步 · 1 项未完成"
    ],
    [
      "tells what failed before the last step",
      [search(1, { status: "failed" }), search(2)],
      "· 已检索 · 共 2 步 · 1 项失败"
    ],
    [
      "claims nothing of which all failed",
      [search(1, { status: "failed" }), search(2, { status: "failed" })],
      "· × 共 2 步 · 2 项失败"
    ],
    [
      "counts as changed only what was",
      [change("a", 1, { status: "failed" }), change("b", 2)],
      "· 用了 1 个工具和改了 1 个文件 · 1 项失败"
    ],
    ["says of a change that failed what it was", [change("a", 1, { status: "failed" })], "· × 修改文件"],
    [
      "changes nothing by searching",
      ["Grep", "Glob"].map((title, index) =>
        activity("tool.completed", index, {
          toolCallId: title,
          itemType: "dynamic_tool_call",
          title,
          data: { input: { path: "/案卷" } }
        })
      ),
      "· 用了 2 个工具"
    ],
    [
      "changes nothing by reading, whatever that is called",
      ["read_file", "读取文件"].map((title, index) =>
        activity("tool.completed", index, { toolCallId: title, title, data: { filePath: "/案卷/传票" } })
      ),
      "· 用了 2 个工具"
    ],
    [
      "counts every file of a change, and one that was renamed once",
      [
        activity("tool.completed", 1, {
          itemType: "file_change",
          data: {
            changes: Array.from({ length: 41 }, (_, index) => ({
              oldPath: `${index}`,
              newPath: `新/${index}`
            }))
          }
        })
      ],
      "· 改了 41 个文件"
    ],
    ["tells the result of a single step", [search(1, { detail: "找到\n3 篇" })], "· 找到 3 篇"],
    [
      "tells an answer",
      [
        activity("user-input.requested", 1, {
          requestId: "q",
          questions: [{ id: "a", question: "几天？", options: [{ value: "7", label: "七天" }] }]
        }),
        activity("user-input.answer-submitted", 2, {
          requestId: "q",
          answers: { a: "7" },
          attachmentsByQuestionId: {}
        })
      ],
      "· 已回答：七天"
    ],
    [
      "tells of two alike which one was chosen",
      [
        activity("user-input.requested", 1, {
          requestId: "q",
          questions: [
            {
              id: "a",
              question: "传谁？",
              options: ["原告", "证人"].map((description) => ({
                value: description,
                label: "李伟",
                description
              }))
            }
          ]
        }),
        activity("user-input.answer-submitted", 2, {
          requestId: "q",
          answers: { a: "证人" },
          attachmentsByQuestionId: {}
        })
      ],
      "· 已回答：李伟（证人）"
    ],
    [
      "tells a decision and what came of it",
      [
        activity("approval.requested", 1, { requestId: "l", veskora: { kind: "tool", label: "创建日程" } }),
        activity("approval.resolved", 2, { requestId: "l", decision: "accept" }),
        product("calendar.create_event", "创建日程", 3, { detail: "日程已创建" })
      ],
      "· 已批准 · 日程已创建"
    ],
    [
      "tells what still waits beside what was decided",
      [
        activity("approval.requested", 1, { requestId: "l" }),
        activity("approval.resolved", 2, { requestId: "l", decision: "accept" }),
        activity("approval.requested", 3, { requestId: "m" }),
        search(4, { detail: "找到 3 篇" })
      ],
      "· 等待批准 · 找到 3 篇"
    ],
    [
      "claims no decision that it does not know",
      [
        activity("approval.requested", 1, { requestId: "l", veskora: { kind: "tool", label: "创建日程" } }),
        activity("approval.resolved", 2, { requestId: "l", decision: "approved" })
      ],
      "· 审批已结束：创建日程"
    ],
    [
      "tells a refusal",
      [
        activity("approval.requested", 1, { requestId: "l", veskora: { kind: "tool", label: "创建日程" } }),
        activity("approval.resolved", 2, { requestId: "l", decision: "decline" })
      ],
      "· 已拒绝：创建日程"
    ],
    [
      "marks a command by its exit code",
      [command("make", 1, { detail: "boom\n<exited with exit code 2>" })],
      "· × make"
    ],
    ["lets a search find nothing", [command("rg x", 1, { detail: "No files found" })], "· rg x"]
  ] as const)("%s", (_, activities, line) => {
    expect(settled(...activities)).toEqual([line])
  })

  it("leaves what failed and agents that were sent out on lines of their own", () => {
    const agent = (taskId: string, second: number, more: object = {}) =>
      activity("task.progress", second, { taskId, agentKind: "agent", title: taskId, ...more })
    const run = [
      read("a", 1),
      activity(
        "runtime.error",
        2,
        { message: "socket hang up" },
        { tone: "error", summary: "Runtime error" }
      ),
      agent("查判例", 3, { detail: "读取材料" }),
      agent("查法条", 4, { status: "completed" }),
      read("b", 5)
    ]
    expect(linesOf({ activities: run, latestTurn: running })).toEqual([
      "· 读取文件",
      "! 运行出错了",
      "* 2 个子助手，读取材料",
      "· ~ 读取文件"
    ])
  })
})

describe("rows stay the same objects", () => {
  const turn = (turnId: string, second: number) => ({
    messages: [
      message("user", `问 ${turnId}`, second),
      message("assistant", `看 ${turnId}`, second + 1, { turnId }),
      message("assistant", `答 ${turnId}`, second + 9, { turnId })
    ],
    activities: [2, 3, 4].map((more) => ({ ...search(second + more), turnId }) as ReturnType<typeof search>)
  })
  const [first, second] = [turn("t0", 0), turn("t1", 20)]
  const messages = [...first.messages, ...second.messages]
  const activities = [...first.activities, ...second.activities]
  const changedOf = (before: ReturnType<typeof rowsOf>, after: ReturnType<typeof rowsOf>) =>
    after.flatMap((row, index) => (row === before[index] ? [] : [index]))

  it("when a reply grows: only its own changes", () => {
    const before = rowsOf({ messages, activities, latestTurn: running })
    const grown = messages.with(messages.length - 1, { ...messages.at(-1)!, text: "答 t1，还有" })
    expect(changedOf(before, rowsOf({ messages: grown, activities, latestTurn: running }))).toEqual([
      before.length - 1
    ])
  })

  it("when a step is added: only its run changes", () => {
    const said = messages.slice(0, -1)
    const before = rowsOf({ messages: said, activities, latestTurn: running })
    const more = [...activities, search(26)]
    const rows = rowsOf({ messages: said, activities: more, latestTurn: running })
    expect(changedOf(before, rows)).toEqual([before.length - 1])
    // What failed stands between two runs of one group.
    const failed = [...more, activity("runtime.error", 27, {}, { tone: "error" }), search(28)]
    const parted = rowsOf({ messages: said, activities: failed, latestTurn: running })
    const next = rowsOf({ messages: said, activities: [...failed, search(29)], latestTurn: running })
    expect(parted).toHaveLength(rows.length + 2)
    expect(changedOf(parted, next)).toEqual([parted.length - 1])
  })

  it("when a fold is opened: only rows are added", () => {
    const plain = activities.map((step) => ({ ...step, payload: { toolCallId: step.id, title: "检索" } }))
    const situation = { messages, activities: plain, latestTurn: completed(60) }
    const before = rowsOf(situation)
    expect(changedOf(before, rowsOf(situation))).toEqual([])
    const opened = rowsOf({ ...situation, expandedTurnIds: new Set(["t1"]) })
    expect(before.filter((row) => !opened.includes(row)).map(({ type }) => type)).toEqual(["turn-fold"])
  })
})

it("never gives two rows the same id", () => {
  const call = (kind: string, second: number) => activity(kind, second, { toolCallId: "a", title: "检索" })
  const failed = activity("tool.completed", 3, {}, { tone: "error" })
  const rows = rowsOf({
    activities: [call("tool.completed", 1), failed, call("tool.updated", 4), call("tool.completed", 5)],
    latestTurn: running
  })
  expect(rows).toHaveLength(3)
  expect(new Set(rows.map(({ id }) => id)).size).toBe(3)
  expect(rows.at(-1)!.id).toBe(LIVE_ACTIVITY_ROW_ID)
  const groups = rows.flatMap((row) => (row.type === "work-toggle" ? [row.groupId] : []))
  expect(new Set(groups).size).toBe(2)
})
