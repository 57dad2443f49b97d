import { describe, expect, it } from "vitest"
import { activity, command, product } from "../scriptedRun.testing"
import { toDerivedWorkLogEntry } from "../worklog/workLogEntryFrom"
import { toThreadFeedActivity } from "./feedActivity"
import { workEntryRowLabel, workEntryStepHeadline } from "./stepTexts"

type Activity = ReturnType<typeof activity>
const stepOf = (told: Activity) => toThreadFeedActivity(toDerivedWorkLogEntry(told))
const tool = (payload: object, kind = "tool.completed") => activity(kind, 1, payload)
const mcp = (name: string, args: object, status = "completed") =>
  tool({
    itemType: "mcp_tool_call",
    title: name,
    status,
    data: { item: { server: "orvel-code", tool: name, arguments: args } }
  })

describe("the line of a step", () => {
  it.each([
    ["a command without its shell", command("bash -lc 'ls -la'", 1), "ls -la"],
    ["an old line with its shell", tool({ detail: "/bin/zsh -lc 'ls -la'" }), "ls -la"],
    [
      "files",
      tool({ title: "Edit", data: { files: [{ path: "a.md" }, { path: "b.md" }] } }),
      "a.md 等 2 个文件"
    ],
    ["a known name in Chinese", tool({ title: "Web search completed" }), "搜索网页"],
    ["a name that nobody knows", tool({ title: "frobnicate" }), "Frobnicate"],
    [
      "a result of the product's tool",
      product("web.search", "检索", 1, { detail: "找到\n3 篇" }),
      "找到 3 篇"
    ],
    [
      "a question that the lawyer has answered",
      product("user.ask_choice", "语气？ 等待律师回答", 1),
      "语气？ 已回答"
    ],
    [
      "a pull request by its address",
      mcp("link_pull_request", { url: "https://github.com/a/b/pull/42" }),
      "已关联拉取请求 #42"
    ],
    ["one without a number", mcp("link_pull_request", { number: -3 }, "failed"), "关联拉取请求失败"],
    ["a page that is being looked at", mcp("preview_snapshot", {}, "running"), "正在截取预览页面"],
    [
      "another server's tool of the same name",
      tool({
        itemType: "mcp_tool_call",
        title: "link_pull_request",
        data: { item: { server: "github", tool: "link_pull_request" } }
      }),
      "Link_pull_request"
    ]
  ])("tells %s", (_, told, line) => {
    expect(workEntryRowLabel(toDerivedWorkLogEntry(told))).toBe(line)
  })

  it("is not followed by a result that says the same", () => {
    const asked = (detail: string) =>
      workEntryStepHeadline(
        toDerivedWorkLogEntry(product("user.ask_choice", "语气？ 等待律师回答", 1, { detail }))
      )
    expect(asked("律师已回答：协商")).toEqual({ title: "语气？ 已回答", result: null })
    expect(asked("协商")).toEqual({ title: "语气？ 已回答", result: "协商" })
  })
})

it("copies a command with what it wrote, each part once", () => {
  const step = stepOf(command("make", 1, { detail: "done\n<exited with exit code 0>" }))
  expect(step.getFullDetail()).toBe("make\n\ndone")
  expect(step.getCopyText()).toBe("运行命令\nmake\n\ndone")
  const plain = stepOf(tool({ title: "Grep", detail: "Grep" }))
  expect([plain.canExpand, plain.getCopyText()]).toEqual([false, "搜索内容"])
})
