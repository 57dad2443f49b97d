import type { OrchestrationThreadActivity } from "@quarnix/contracts/orchestration/threadContents"
import { randomUUID } from "node:crypto"
import type { Script, Step } from "./script.ts"

// Programs of every kind report their work in ways of their own. Here they all do so in one turn.

type Report = Pick<OrchestrationThreadActivity, "kind" | "summary"> &
  Partial<Pick<OrchestrationThreadActivity, "tone">> & { readonly payload: Record<string, unknown> }

const report = ({ tone = "tool", ...activity }: Report): Step => ({
  do: "report",
  activity: { tone, ...activity }
})

/** From its start to its end. */
function* toolCall(
  title: string,
  payload: Record<string, unknown>,
  end: Record<string, unknown> = {}
): Script {
  const call = { title, toolCallId: randomUUID(), ...payload }
  yield report({ kind: "tool.updated", summary: title, payload: { ...call, status: "running" } })
  yield report({
    kind: "tool.completed",
    summary: `${title} completed`,
    payload: { ...call, status: "completed", ...end }
  })
}

const command = (line: string, output: string, end?: Record<string, unknown>) =>
  toolCall(
    "Ran command",
    { itemType: "command_execution", data: { item: { command: ["/bin/zsh", "-lc", line] } } },
    { data: { item: { command: ["/bin/zsh", "-lc", line], aggregatedOutput: output } }, ...end }
  )

const INTEGRATION = {
  key: "registry",
  name: "企业查询",
  kind: "integration",
  icon: { _tag: "website", pageUrl: "https://registry.example.com/" }
}

const product = (toolName: string, label: string, detail: string, more: object = {}) =>
  toolCall(
    label,
    { itemType: "dynamic_tool_call", veskora: { kind: "tool", toolName, label } },
    { detail, veskora: { kind: "tool", toolName, label, ...more } }
  )

const agent = (kind: string, taskId: string, payload: Record<string, unknown>) =>
  report({ kind, summary: "子助手", payload: { taskId, agentKind: "agent", ...payload } })

/** The work log of programs that know nothing of the product. */
export function* everyStep(): Script {
  yield { do: "say", text: "我先看一下文件夹。" }
  yield* command("ls 证据", "借条.pdf\n转账记录.txt")
  yield* command("rg 违约金 证据", "No files found")
  yield* toolCall("Read file", { requestKind: "file-read", detail: "证据/转账记录.txt" })
  yield* toolCall("查看图片", { itemType: "image_view", data: { imagePath: "证据/借条扫描件.png" } })
  yield* toolCall("File change", {
    itemType: "file_change",
    data: { changes: [{ path: "助理文稿/目录.md" }, { path: "助理文稿/说明.md" }] }
  })
  yield* toolCall("Web search", { itemType: "web_search", detail: "民间借贷 利率上限" })
  yield* toolCall("查询企业信息", {
    itemType: "mcp_tool_call",
    toolSource: INTEGRATION,
    data: { server: "registry", tool: "company", arguments: { name: "栎岸餐饮" } }
  })
  yield* toolCall("orvel-code.preview_snapshot", { itemType: "mcp_tool_call", toolSurface: "browser" })
  yield { do: "say", text: "材料看完了，再核对一下计算。" }
  yield* command("python3 利息.py", "Traceback: missing file\n<exited with exit code 1>")
  yield report({
    kind: "runtime.error",
    summary: "Runtime error",
    tone: "error",
    payload: { message: "模型服务中断了一次，已经自动重试。" }
  })
  yield report({
    kind: "runtime.warning",
    summary: "额度提醒",
    tone: "info",
    payload: { message: "本月额度还剩两成。" }
  })
  yield agent("task.started", "law", { title: "查法条" })
  yield agent("task.started", "cases", { title: "查类案" })
  yield agent("task.progress", "cases", { title: "查类案", detail: "正在读第 3 份判决" })
  yield agent("task.completed", "law", { title: "查法条", detail: "找到 4 条" })
  yield agent("task.completed", "cases", { title: "查类案", detail: "找到 2 份判决" })
  yield report({
    kind: "task.progress",
    summary: "整理索引",
    payload: { taskId: "index", summary: "整理索引" }
  })
  yield report({
    kind: "task.completed",
    summary: "索引已更新",
    payload: { taskId: "index", summary: "索引已更新" }
  })
  yield report({ kind: "context-compaction", summary: "已整理上下文", tone: "info", payload: {} })
  yield* command("python3 利息.py --重算", "16000.00")
  yield { do: "say", text: "都核对过了：逾期利息是 16,000 元。" }
}

/** The work log of the product's own agent. */
export function* everyProductStep(): Script {
  yield report({
    kind: "thought.updated",
    summary: "想了一下从哪里查起",
    tone: "info",
    payload: { veskora: { kind: "thought", seconds: 4 } }
  })
  yield report({
    kind: "context.attached",
    summary: "附带了 2 份材料",
    tone: "info",
    payload: { veskora: { kind: "context", resources: [{ kind: "file", label: "借条" }] } }
  })
  yield* product("web.search", "检索网页", "找到 2 篇", {
    webResults: [
      { title: "民间借贷利率的司法保护上限", url: "https://law.example.com/1", engine: "法律搜索" },
      { title: "逾期利息从哪一天起算", url: "https://law.example.com/2" }
    ]
  })
  yield { do: "say", text: "网上的说法不一，我再看案件材料。" }
  yield* product("case.list_materials", "查看材料目录", "共 12 份材料")
  yield* product("case.read_material", "阅读案件材料", "借条写明月息百分之一")
  yield* product("mcp:files.read", "读取外部文件", "往来邮件 3 封")
  yield { do: "say", text: "借条约定了利息，可以按约定主张。" }
}

/** One request of each kind, and what the program does with the answer. */
export function* everyApproval(): Script {
  for (const [kind, detail] of [
    ["command", "python3 整理.py --删除重复\n".repeat(6).trim()],
    ["file-read", `读取 ${"家里的旧电脑/扫描件、".repeat(11)}并删除`],
    ["file-change", "把「往来邮件」移到归档文件夹"],
    ["mcp-elicitation", "企业查询需要确认查询用途"]
  ] as const) {
    const allowed = yield { do: "ask-plainly", kind, detail }
    if (allowed === true) yield* command("true", "完成")
  }
  yield { do: "say", text: "请求都处理完了。" }
}
