import type { PastConversation, PastStep } from "../practiceCase.ts"

// What agents report of their work, and how it ends: in failures that nobody looks at, halfway, or too late.

const tool = (title: string, payload: Record<string, unknown>): PastStep => ({
  tone: "tool",
  kind: "tool.completed",
  summary: title,
  payload: { title, toolCallId: `untidy-${title}`, status: "completed", ...payload }
})

const product = (toolName: string, label: string, status: string, detail: string) =>
  tool(label, {
    itemType: "dynamic_tool_call",
    status,
    detail,
    veskora: { kind: "tool", toolName, label }
  })

const SUMMONS: PastConversation = {
  title: "把传票放进日程",
  turns: [
    {
      daysAgo: 1,
      ask: "收到传票，28日开庭，放进日程。",
      steps: [
        product("calendar.create_event", "加入日程：28日开庭", "failed", "日历没有响应"),
        product("case.read_material", "阅读传票", "completed", "已阅读：传票.pdf")
      ],
      answer: "传票已经看过了，28日上午九点半开庭。"
    }
  ]
}

const SEARCHING: PastConversation = {
  title: "在案卷里找借条",
  turns: [
    {
      daysAgo: 3,
      ask: "案卷里有没有第二张借条？只找，不要动文件。",
      steps: [
        tool("Grep", {
          itemType: "dynamic_tool_call",
          data: { toolName: "Grep", input: { pattern: "借条", path: "/案卷/证据" } }
        }),
        tool("Glob", {
          itemType: "dynamic_tool_call",
          data: { toolName: "Glob", input: { pattern: "**/*.pdf", path: "/案卷/聊天记录" } }
        })
      ],
      answer: "没有第二张。"
    },
    {
      daysAgo: 2,
      ask: "把证据按目录重新编号。",
      steps: [
        tool("File change", {
          itemType: "file_change",
          data: {
            changes: Array.from({ length: 41 }, (_, index) => ({
              path: `证据/${String(index + 1).padStart(2, "0")}.pdf`,
              ...(index === 0 && { oldPath: "证据/借条.pdf", newPath: "证据/01.pdf" })
            }))
          }
        }),
        {
          tone: "tool",
          kind: "task.started",
          summary: "核对编号",
          payload: { taskId: "check", agentKind: "agent", title: "核对编号" }
        },
        {
          tone: "tool",
          kind: "task.completed",
          summary: "核对编号",
          payload: { taskId: "check", agentKind: "agent", title: "核对编号", status: "declined" }
        }
      ],
      answer: "41 份证据已经重新编号。"
    }
  ]
}

const approval = (requestId: string, detail: string, decision: string): ReadonlyArray<PastStep> => [
  {
    tone: "approval",
    kind: "approval.requested",
    summary: "需要批准",
    payload: { requestId, requestKind: "command", detail }
  },
  {
    tone: "approval",
    kind: "approval.resolved",
    summary: "已处理",
    payload: { requestId, decision }
  }
]

const ALLOWED_ELSEWHERE: PastConversation = {
  title: "给对方律师发邮件",
  turns: [
    {
      daysAgo: 2,
      ask: "把和解方案发给对方律师。",
      steps: approval("untidy-mail", "发送邮件给对方律师", "approved"),
      answer: "邮件已经发出。"
    }
  ]
}

/** The first question was written on a train, and reached the computer after the second had been answered there. */
const LATE_QUESTION: PastConversation = {
  title: "时效过了没有",
  turns: [
    { daysAgo: 2, ask: "能起诉李四吗？", answer: "不能，时效已过。" },
    { daysAgo: 1.99, ask: "能起诉王五吗？", answer: "可以。", waited: 14 }
  ]
}

const half = (title: string, brokenOff: "error" | "interrupted" | "stopped"): PastConversation => ({
  title,
  turns: [
    {
      daysAgo: 1,
      ask: "写代理词。",
      answer: "审判长、审判员：\n\n理由有三：一、借条由被告亲笔书写，",
      brokenOff
    }
  ]
})

/** The program that asked is gone: the computer takes an answer, and finds nobody to give it to. */
const ASKED_BY_NOBODY: PastConversation = {
  title: "申请哪位证人出庭",
  turns: [
    {
      daysAgo: 1,
      ask: "申请证人出庭，先问清楚再写。",
      answer: "需要先确认两点。",
      steps: [
        {
          tone: "info",
          kind: "user-input.requested",
          summary: "需要确认",
          payload: {
            requestId: "untidy-witness",
            reason: "起草申请之前",
            questions: [
              {
                id: "who",
                header: "证人",
                question: "申请谁出庭？",
                multiSelect: false,
                options: [
                  { label: "李伟", description: "原告的同事" },
                  { label: "李伟", description: "被告的司机" }
                ]
              },
              {
                id: "settle",
                header: "和解",
                question: "是否同意对方的和解方案？",
                multiSelect: false,
                options: [
                  { label: "同意", description: "" },
                  { label: "不同意", description: "" }
                ]
              }
            ]
          }
        }
      ]
    }
  ]
}

export const UNTIDY_WORK: ReadonlyArray<PastConversation> = [
  SUMMONS,
  SEARCHING,
  ALLOWED_ELSEWHERE,
  LATE_QUESTION,
  ASKED_BY_NOBODY,
  half("代理词（写了一半，被停下）", "interrupted"),
  half("代理词（电脑重启）", "stopped"),
  half("代理词（模型出错）", "error")
]
