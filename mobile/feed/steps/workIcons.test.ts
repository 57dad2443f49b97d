import { expect, it } from "vitest"
import { toThreadFeedActivity } from "../entries/feedActivity"
import { activity } from "../scriptedRun.testing"
import { deriveWorkLogEntries } from "../worklog/workLog"
import { needsFailureMark } from "./workIcons"

const icon = { _tag: "website", pageUrl: "https://registry.example.com/" }
const toolSource = { key: "registry", name: "企业查询", kind: "integration", icon }

it.each([
  ["failed, behind its tool's own picture", "error", { toolSource }, true],
  ["failed, behind a symbol that turns red", "error", {}, false],
  ["succeeded", "tool", { toolSource }, false]
])("a step that %s", (_, tone, payload, isMarked) => {
  const call = { title: "查询企业信息", itemType: "mcp_tool_call", ...payload }
  const [step] = deriveWorkLogEntries([activity("tool.completed", 1, call, { tone })])
  expect(needsFailureMark(toThreadFeedActivity(step!))).toBe(isMarked)
})
