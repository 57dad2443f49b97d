import { looksLikeChineseCopy } from "../../theme/text/errorTexts"

/** Agents speak English of their tools. These are the names that many of them use. */
const CHINESE: ReadonlyMap<string, string> = new Map([
  ["apply patch", "修改文件"],
  ["bash", "运行命令"],
  ["changed files", "修改文件"],
  ["command", "运行命令"],
  ["command run", "运行命令"],
  ["context compacted", "已整理上下文"],
  ["edit", "修改文件"],
  ["edit file", "修改文件"],
  ["error", "出错了"],
  ["file change", "修改文件"],
  ["find", "查找文件"],
  ["glob", "查找文件"],
  ["grep", "搜索内容"],
  ["image view", "查看图片"],
  ["mcp tool call", "使用工具"],
  ["plan updated", "更新计划"],
  ["ran command", "运行命令"],
  ["read", "读取文件"],
  ["read file", "读取文件"],
  ["reasoning update", "思考"],
  ["runtime error", "运行出错了"],
  ["runtime warning", "运行提醒"],
  ["search", "搜索"],
  ["searched files", "搜索文件"],
  ["subagent task", "子助手任务"],
  ["task", "任务"],
  ["task completed", "任务已完成"],
  ["task failed", "任务失败"],
  ["terminal", "运行命令"],
  ["thinking", "思考"],
  ["tool", "使用工具"],
  ["tool call", "使用工具"],
  ["view image", "查看图片"],
  ["web search", "搜索网页"],
  ["write", "写入文件"],
  ["write file", "写入文件"]
])

/** Removes a "completed" at the end, as the row itself shows whether a step has ended. */
export const normalizeCompactToolLabel = (label: string): string =>
  label.replace(/\s+completed?\s*$/i, "").trim()

/** A name that nobody has translated stays as it is. */
export const chineseStepLabel = (label: string): string => {
  const compact = normalizeCompactToolLabel(label) || label
  if (looksLikeChineseCopy(compact)) return compact
  return CHINESE.get(compact.toLowerCase()) ?? compact.charAt(0).toUpperCase() + compact.slice(1)
}
