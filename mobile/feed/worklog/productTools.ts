import { parseChangeRequestUrl } from "@quarnix/client-runtime/state/pullRequests/changeRequestUrls"
import { fieldsOf, isJsonObject } from "@quarnix/shared/jsonFields"
import { normalizeCompactToolLabel } from "./stepLabels"
import type { ToolLifecycleStatus, WorkLogEntry } from "./workLogEntry"

// The product brings its agents tools of its own. What a step did with one is said in a sentence, not by the tool's name.

export type PullRequestAction = "link-pr" | "unlink-pr" | "list-prs"

export interface WorkEntryToolPresentation {
  readonly displayName: string
  readonly icon: "pull-request" | "browser" | "device" | "orvel-code"
  readonly action?: PullRequestAction
}

const ORVEL_MCP_TOOL_PHRASES: ReadonlyMap<string, string> = new Map([
  ["link_pull_request", "关联"],
  ["unlink_pull_request", "取消关联"],
  ["list_thread_pull_requests", "查看关联的拉取请求"],
  ["orchestrator_capabilities", "了解可用的能力"],
  ["delegate_task", "分派子任务"],
  ["task_status", "查看子任务进度"],
  ["task_cancel", "取消子任务"],
  ["schedule_task", "安排定时任务"],
  ["list_scheduled_tasks", "查看定时任务"],
  ["update_scheduled_task", "更新定时任务"],
  ["delete_scheduled_task", "删除定时任务"],
  ["create_threads", "新建会话"],
  ["orvel_thread_start", "开始会话"],
  ["orvel_thread_list", "查看会话列表"],
  ["orvel_thread_read", "读取会话"],
  ["orvel_thread_send", "向会话发送消息"],
  ["orvel_thread_wait", "等待会话"],
  ["orvel_thread_interrupt", "中断会话"],
  ["orvel_worktree_handoff", "把会话转到独立工作区"],
  ["orvel_worktree_status", "查看独立工作区"],
  ["preview_status", "查看预览浏览器"],
  ["preview_open", "在预览浏览器中打开页面"],
  ["preview_navigate", "在预览浏览器中前往页面"],
  ["preview_snapshot", "截取预览页面"],
  ["preview_click", "在预览浏览器中点击"],
  ["preview_press", "在预览浏览器中按键"],
  ["preview_type", "在预览浏览器中输入"],
  ["preview_scroll", "滚动预览浏览器"],
  ["preview_resize", "调整预览浏览器大小"],
  ["preview_evaluate", "在预览浏览器中运行脚本"],
  ["preview_wait_for", "等待预览页面"],
  ["preview_set_appearance", "设置预览浏览器外观"],
  ["preview_recording_start", "开始录制预览浏览器"],
  ["preview_recording_stop", "停止录制预览浏览器"],
  ["device_list", "查看模拟设备"],
  ["device_open", "打开模拟设备"],
  ["device_screenshot", "截取设备屏幕"],
  ["device_close", "关闭模拟设备"]
])

const ORVEL_MCP_TOOL_ACTIONS: ReadonlyMap<string, PullRequestAction> = new Map([
  ["link_pull_request", "link-pr"],
  ["unlink_pull_request", "unlink-pr"],
  ["list_thread_pull_requests", "list-prs"]
])

const PREFIX = /^(?:mcp__orvel[-_]?code__|orvel[-_]?code(?:[.:/]|\s*·\s*))/i

const sentence = (phrase: string, status: ToolLifecycleStatus | undefined): string => {
  switch (status) {
    case "completed":
      return `已${phrase}`
    case "failed":
      return `${phrase}失败`
    case "declined":
      return `已拒绝${phrase}`
    case "stopped":
      return `已停止${phrase}`
    default:
      return `正在${phrase}`
  }
}

const pullRequestName = (toolData: unknown): string => {
  const data = fieldsOf(toolData)
  const told = fieldsOf([data["arguments"], data["input"], data["rawInput"]].find(isJsonObject))
  const address = typeof told["url"] === "string" ? parseChangeRequestUrl(told["url"]) : null
  const number = address?.number ?? told["number"]
  return Number.isSafeInteger(number) && (number as number) > 0 ? `拉取请求 #${String(number)}` : "拉取请求"
}

const resolveOrvelMcpToolPresentation = (
  toolName: string | undefined,
  status: ToolLifecycleStatus | undefined,
  toolData: unknown
): WorkEntryToolPresentation | null => {
  const key = normalizeCompactToolLabel(toolName ?? "").replace(PREFIX, "")
  const phrase = ORVEL_MCP_TOOL_PHRASES.get(key)
  if (phrase === undefined) return null
  const action = ORVEL_MCP_TOOL_ACTIONS.get(key)
  if (action !== undefined) {
    const whole = action === "list-prs" ? phrase : phrase + pullRequestName(toolData)
    return { displayName: sentence(whole, status), icon: "pull-request", action }
  }
  const icon = key.startsWith("preview_") ? "browser" : key.startsWith("device_") ? "device" : "orvel-code"
  return { displayName: sentence(phrase, status), icon }
}

/** Null for every step but those with one of the product's own tools. */
export const resolveWorkEntryToolPresentation = (
  { label, toolData, toolLifecycleStatus, toolTitle }: WorkLogEntry,
  fallbackStatus?: ToolLifecycleStatus
): WorkEntryToolPresentation | null => {
  const status = toolLifecycleStatus ?? fallbackStatus
  const { server, tool, toolName } = fieldsOf(toolData)
  // If the step names the server of its tool, only that counts: another server may have a tool of the same name.
  if (typeof server === "string" && typeof tool === "string") {
    return resolveOrvelMcpToolPresentation(`${server}.${tool}`, status, toolData)
  }
  if (typeof toolName === "string") return resolveOrvelMcpToolPresentation(toolName, status, toolData)
  return (
    resolveOrvelMcpToolPresentation(toolTitle, status, toolData) ??
    resolveOrvelMcpToolPresentation(label, status, toolData)
  )
}
