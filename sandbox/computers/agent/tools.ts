import type { OrchestrationThreadActivity } from "@quarnix/contracts/orchestration/threadContents"

/** One of the agent's tools, as the work log names and draws it. */
export interface Tool {
  readonly name: string
  readonly label: string
}

export const READ_MATERIAL: Tool = { name: "case.read_material", label: "阅读案件材料" }
export const READ_PROFILE: Tool = { name: "case.read_profile", label: "查看案件信息" }
export const SEARCH_LAW: Tool = { name: "law.search_article", label: "检索法条" }
export const WRITE_DRAFT: Tool = { name: "artifact.create_draft", label: "保存文稿" }
export const CREATE_EVENT: Tool = { name: "calendar.create_event", label: "创建日程" }

/** An entry of the work log. Those with the same `callId` are one step that goes on. */
export const toolActivity = (
  tool: Tool,
  callId: string,
  status: "running" | "completed" | "stopped",
  detail: string
): Pick<OrchestrationThreadActivity, "tone" | "kind" | "summary" | "payload"> => ({
  tone: "tool",
  kind: status === "running" ? "tool.updated" : "tool.completed",
  summary: tool.label,
  payload: {
    itemType: "dynamic_tool_call",
    toolCallId: callId,
    title: tool.label,
    status,
    ...(detail === "" ? {} : { detail }),
    veskora: { kind: "tool", toolName: tool.name, label: tool.label }
  }
})
