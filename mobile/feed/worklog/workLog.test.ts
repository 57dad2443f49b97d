import { describe, expect, it } from "vitest"
import { toThreadFeedActivity } from "../entries/feedActivity"
import { activity, at } from "../scriptedRun.testing"
import { parseVeskoraActivityMeta } from "./activityMeta"
import { deriveWorkLogEntries } from "./workLog"

const update = (toolCallId: string | undefined, second: number, payload: object = {}) =>
  activity("tool.updated", second, { toolCallId, title: "Read file", ...payload })
const end = (toolCallId: string, second: number, payload: object = {}) =>
  activity("tool.completed", second, { toolCallId, title: "Read file", ...payload })
const labels = (...activities: Parameters<typeof deriveWorkLogEntries>[0]) =>
  deriveWorkLogEntries(activities).map(({ label }) => label)

describe("reports of one tool call", () => {
  it("are one step, where it began and as it ended", () => {
    const files = (...paths: ReadonlyArray<string>) => ({
      itemType: "file_change",
      data: { files: paths.map((path) => ({ path })) }
    })
    const [first, ...more] = deriveWorkLogEntries([
      update("a", 1, files("x", "y")),
      update("b", 2),
      update("a", 3),
      update("b", 4),
      end("a", 5, files("y", "z"))
    ])
    expect(first).toMatchObject({
      id: "tool.updated@1",
      createdAt: at(1),
      sourceActivityKind: "tool.completed",
      toolLifecycleStatus: "completed",
      changedFiles: ["x", "y", "z"]
    })
    expect(more).toHaveLength(1)
  })

  it("go on in a step of their own after the end, and join what looks alike without a name", () => {
    expect(deriveWorkLogEntries([end("a", 1), update("a", 2)])).toHaveLength(2)
    expect(deriveWorkLogEntries([update("a", 1), update(undefined, 2), end("a", 3)])).toHaveLength(1)
    expect(deriveWorkLogEntries([update("a", 1), update(undefined, 2, { title: "Grep" })])).toHaveLength(2)
  })

  it("come in the order in which the computer counts them", () => {
    const counted = (id: string, sequence?: number) => ({
      ...activity("note", 1, {}, { summary: id }),
      id: id as never,
      ...(sequence !== undefined && { sequence })
    })
    expect(labels(counted("c"), counted("b", 2), counted("a", 1))).toEqual(["a", "b", "c"])
  })
})

it.each([
  ["tool.started", {}, {}],
  ["task.started", { taskId: "t" }, {}],
  ["task.updated", { taskId: "t", status: "running" }, {}],
  ["setup-script.started", {}, {}],
  ["tool.completed", { detail: "ExitPlanMode: plan" }, {}],
  ["tool.completed", { agentId: "helper" }, {}],
  ["task.completed", { taskId: "t", agentId: "helper" }, {}],
  ["note", {}, { summary: "Checkpoint captured" }]
])("%s with %j says nothing to the user", (kind, payload, more) => {
  expect(deriveWorkLogEntries([activity(kind, 1, payload, more)])).toEqual([])
})

describe("agents that were sent out", () => {
  const agent = (taskId: string, second: number, payload: object = {}) =>
    activity("task.updated", second, { taskId, agentKind: "agent", status: "completed", ...payload })

  it("are one step, which ends with the one that leads them", () => {
    const call = update("spawn", 1)
    const entries = deriveWorkLogEntries([
      call,
      activity("task.started", 2, {
        taskId: "w",
        agentKind: "agent",
        taskType: "local_workflow",
        toolUseId: "spawn"
      }),
      activity("task.progress", 3, { taskId: "w:wf:a", agentKind: "agent", detail: "读取材料" }),
      agent("w:wf:b", 4, { status: "failed" }),
      agent("w", 5)
    ])
    expect(entries).toHaveLength(1)
    expect(entries[0]).toMatchObject({ id: "task.started@2", toolLifecycleStatus: "failed" })
    expect(entries[0]!.agentSpawn).toMatchObject({
      workflowId: "w",
      agentTaskIds: ["w", "w:wf:a", "w:wf:b"],
      agents: [{ status: "completed" }, { status: "completed", title: "读取材料" }, { status: "failed" }]
    })
  })

  it("have failed where one of them was declined", () => {
    const step = toThreadFeedActivity(deriveWorkLogEntries([agent("a", 1, { status: "declined" })])[0]!)
    expect([step.summary, step.status]).toEqual(["已运行 1 个子助手 · 1 个失败", "failure"])
  })

  it("stand apart from tasks in the background, each of which is a step", () => {
    const task = (taskId: string, second: number, summary: string) =>
      activity("task.progress", second, { taskId, summary })
    expect(labels(task("a", 1, "一"), task("b", 2, "二"), task("a", 3, "三"))).toEqual(["三", "二"])
  })
})

describe("questions to the user", () => {
  const questions = [
    { id: "tone", question: "语气？", options: [{ value: "soft", label: "协商" }] },
    { id: "__proto__", question: "期限？", options: [] }
  ]
  const asked = activity("user-input.requested", 1, { requestId: "q", questions })
  const answers = { tone: { answers: ["soft", "另说"] } }
  const submitted = activity("user-input.answer-submitted", 2, { requestId: "q", answers })
  const over = (second: number) => activity("user-input.resolved", second, { requestId: "q" })
  const failed = (second: number) =>
    activity("provider.user-input.respond.failed", second, { requestId: "q", detail: "timed out" })
  const tool = (texts: ReadonlyArray<string>, payload: object = {}) =>
    activity("tool.completed", 4, {
      toolCallId: "ask",
      data: {
        toolName: "mcp__x__ask_user_question",
        input: { questions: texts.map((question) => ({ question })) }
      },
      ...payload
    })

  it("are one step with the answers as the user read them", () => {
    expect(labels(asked)).toEqual(["等待回答"])
    expect(labels(asked, over(3))).toEqual(["提问已结束"])
    const [step] = deriveWorkLogEntries([asked, submitted, over(3)])
    expect(step).toMatchObject({ id: asked.id, label: "已回答", questionAnswer: { requestId: "q" } })
    expect(step!.questionAnswer!.answers).toEqual({ tone: { answers: ["协商", "另说"] } })
    expect(Object.entries(step!.questionAnswer!.questionTextById!)).toEqual([
      ["tone", "语气？"],
      ["__proto__", "期限？"]
    ])
  })

  it.each([
    ["as long as it is open", [submitted, failed(3)], "等待回答"],
    ["once it is over", [submitted, failed(3), over(4)], "提问已结束"],
    ["unless it failed for somebody who came later", [submitted, over(3), failed(4)], "已回答"],
    ["unless it was given again", [submitted, failed(3), { ...submitted, createdAt: at(4) }], "已回答"]
  ])("have no answer where it did not reach the agent, %s", (_, told, label) => {
    expect(labels(asked, ...told)).toEqual([label])
  })

  it("are not shown again as the tool that asked them, unless that failed", () => {
    expect(deriveWorkLogEntries([asked, tool([" 期限？", "语气？"])])).toHaveLength(1)
    expect(deriveWorkLogEntries([asked, tool(["语气？"])])).toHaveLength(2)
    expect(deriveWorkLogEntries([asked, tool(["期限？", "语气？"], { status: "failed" })])).toHaveLength(2)
  })
})

it.each([
  ["approval", "Unknown pending permission request: r", "审批已结束：操作"],
  ["approval", "timed out", "等待批准：操作"],
  ["user-input", "Stale pending user-input request: r", "提问已结束"],
  ["user-input", "timed out", "等待回答"]
])("waits for no %s that the computer no longer knows: %s", (kind, detail, label) => {
  const questions = [{ id: "q", question: "几天？", options: [] }]
  const asked = activity(`${kind}.requested`, 1, { requestId: "r", questions })
  const failed = activity(`provider.${kind}.respond.failed`, 2, { requestId: "r", detail }, { tone: "error" })
  expect(labels(asked, failed)).toEqual([label])
  // If the loaded page begins after the request, nothing tells what it was about.
  expect(labels(failed)).toEqual([])
})

it("reads what the product says of a step as far as it is sound", () => {
  const results = Array.from({ length: 25 }, (_, index) => ({
    title: `${index}`,
    url: "HTTPS://example.com"
  }))
  const meta = parseVeskoraActivityMeta({
    kind: "tool",
    risk: "critical",
    webResults: [{ title: "x", url: "ftp://example.com" }, ...results],
    resources: [{ kind: "file", label: "借条", chars: "many" }, { label: "x" }]
  })
  expect(meta).toMatchObject({ kind: "tool", resources: [{ kind: "file", label: "借条" }] })
  expect(meta).not.toHaveProperty("risk")
  expect(meta!.webResults!.map(({ title }) => title)).toEqual(results.slice(0, 20).map(({ title }) => title))
  expect(parseVeskoraActivityMeta({ kind: "plan" })).toBeNull()
})
