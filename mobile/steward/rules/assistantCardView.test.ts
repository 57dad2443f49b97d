import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { expect, it } from "vitest"
import { assistantCardView, assistantSourceChip } from "./assistantCardView"
import type { AssistantCardViewModel } from "./cardView"

const NOW = new Date(2026, 11, 9, 9, 20).getTime()

const cardOf = (
  kind: string,
  payload: unknown,
  fields: Partial<VeskoraAssistantCard> = {}
): VeskoraAssistantCard => ({
  id: "card",
  version: 1,
  status: "pending",
  class: "confirm",
  kind,
  headline: [],
  createdAt: "2026-12-09T09:15:00+08:00",
  payload,
  ...fields
})

const rows = ({ body }: AssistantCardViewModel) =>
  body.type === "rows" ? body.rows.map(({ label, value }) => `${label}：${value}`) : body

const steps = (count: number) => Array.from({ length: count }, (_, index) => `第 ${index + 1} 件`)

it.each<[string, string, unknown, object, Partial<VeskoraAssistantCard>?]>([
  [
    "a deadline today is red",
    "deadline_add",
    { title: "上诉", dueDate: "2026-12-09" },
    {
      title: "上诉",
      figure: { value: "12月9日", sub: "周三 · 还有 0 天" },
      receiptTile: { unit: "12月", value: "9", tone: "redline" }
    }
  ],
  [
    "a deadline is written as it stands, whatever its zone",
    "deadline_add",
    { dueDate: "2026-12-12T23:00:00Z" },
    {
      figure: { value: "12月12日", sub: "周六 · 还有 3 天" },
      receiptTile: { unit: "12月", value: "12", tone: "blue" }
    }
  ],
  [
    "a deadline that is no date says nothing false",
    "deadline_add",
    { dueDate: "2026-13-45" },
    { figure: null }
  ],
  [
    "a wording that is gone gives way to the first",
    "outbound_message",
    {
      recipient: "林知夏",
      channel: "EMAIL",
      selectedVariantId: "gone",
      variants: [{ id: "a", text: "您好" }, { id: "b" }]
    },
    {
      title: "发给林知夏",
      variants: [{ id: "a", label: "第 1 版", text: "您好" }],
      selectedVariant: 0,
      receiptTile: { unit: "邮件", value: "✓", tone: "ok" }
    }
  ],
  [
    "cents are written where there are some",
    "payment_record",
    { amountCents: 1250, method: "转账" },
    {
      figure: { value: "¥12.50", sub: "转账" },
      copy: null
    }
  ],
  [
    "a sum of yuan shows no remnants of its addition",
    "payment_record",
    { amount: 1000.1 + 0.2 },
    { figure: { value: "¥1,000.3", sub: null }, copy: null }
  ],
  [
    "whole amounts are grouped",
    "fee_request",
    { amountCents: 500_000, letterText: "请付款" },
    {
      figure: { value: "¥5,000", sub: null },
      copy: "请付款"
    }
  ],
  [
    "a clash makes a new date doubtful",
    "schedule_change",
    {
      op: "reschedule",
      from: { startsAt: "2026-12-14T09:30" },
      to: { startsAt: "2026-12-15T14:00" },
      conflicts: ["仲裁"]
    },
    { primaryLabel: "仍然改期", note: "和仲裁冲突", badgeTone: "danger" }
  ],
  [
    "a hearing is cancelled, and not moved",
    "schedule_change",
    { op: "cancel", from: { startsAt: "2027-12-14T09:30" } },
    { primaryLabel: "确认取消", when: "2027 年 12 月 14 日 09:30" }
  ],
  [
    "what is done again and again begins on its first day",
    "automation_add",
    { frequency: "monthly", startsAt: "2027-01-31T09:00" },
    { when: "1 月 31 日 09:00 起", receiptTile: { unit: "每月", value: "09:00" } }
  ],
  [
    "an operation that only its name says harms nothing",
    "schedule_change",
    { op: "constructor" },
    {
      isUnclear: true,
      body: { type: "none" }
    }
  ],
  [
    "a case's own permission stays in it",
    "autonomy_grant",
    { actionKind: "deadline_add", stage: "审理" },
    {
      autonomyFlow: { fromLabel: "办前先问", toLabel: "自动办理", scope: "case" },
      note: "审理 · 期限推算"
    },
    { projectId: "case" }
  ],
  [
    "a remark after a dash stands apart",
    "finding",
    null,
    { title: "对方换了律师", note: "要重新送达" },
    {
      headline: [{ text: "对方换了律师" }, { text: "——要重新送达" }]
    }
  ],
  [
    "a failure says why, whatever the kind would say",
    "mail_send",
    { body: "您好" },
    {
      note: "没办成",
      noteTone: "danger",
      badgeTone: "danger"
    },
    { status: "failed" }
  ],
  [
    "what a newer computer sends can be read",
    "hologram",
    [1],
    {
      title: "开庭",
      kindTitle: "律师助理",
      primaryLabel: "批准",
      body: { type: "none" }
    },
    { headline: [{ text: " 开庭 " }] }
  ]
])("%s", (_, kind, payload, expected, fields) => {
  expect(assistantCardView(cardOf(kind, payload, fields), NOW)).toMatchObject(expected)
})

it("every step and file can be opened, also those that do not fit on the card", () => {
  const operations = [
    { op: "rename", from: "扫描.pdf", to: "借条.pdf" },
    { op: "mkdir", path: "证据" },
    { op: "write_text", path: "目录.md", content: "一二三" },
    { op: "move", from: "借条.pdf", to: "证据/借条.pdf" },
    { op: "mkdir", path: "笔录" }
  ]
  const view = assistantCardView(cardOf("local_fs_write", { ops: operations }), NOW)
  expect(rows(view)).toEqual(["改名：扫描.pdf → 借条.pdf", "新建夹：证据", "新建文：目录.md（3 字）"])
  expect(view.body).toMatchObject({
    rows: [{}, {}, { detail: "一二三" }],
    rest: {
      summary: { label: "其余", value: "另外还有 2 项调整" },
      rows: [
        { label: "其他操作", value: "借条.pdf → 证据/借条.pdf" },
        { label: "新建夹", value: "笔录" }
      ]
    }
  })
  const program = assistantCardView(
    cardOf("computer_act", { targetApp: "电子税务局", windowTitle: "电子税务局", plainSteps: steps(5) }),
    NOW
  )
  expect(program.body).toMatchObject({ rest: { rows: [{ label: "步骤 4" }, { label: "步骤 5" }] } })
  expect(program.receiptTile.value).toBe("5")
})

it.each([
  [1536, "共 2 KB"],
  [500, "共 500 B"],
  [3 * 1_048_576, "共 3.0 MB"],
  [-1, "共 0 B"]
])("%i bytes in the bin", (totalBytes, expected) => {
  expect(rows(assistantCardView(cardOf("local_fs_trash", { totalBytes }), NOW))).toEqual([
    `合计：${expected}`
  ])
})

it.each([
  ["二审\\提交法院\\", "二审\\提交法院\\证据目录.xlsx"],
  ["二审/提交法院/", "二审/提交法院/证据目录.xlsx"],
  ["", "证据目录.xlsx"]
])("a file in %j is written as its computer writes it", (targetPath, expected) => {
  const view = assistantCardView(cardOf("office_export", { targetPath, filename: "证据目录.xlsx" }), NOW)
  expect(rows(view)).toContain(`文件位置：${expected}`)
})

it("of a run of questions none is left out, and only options that say something are offered", () => {
  const questions = [
    { title: "赔偿", options: [{ label: "" }, { label: "全部主张", recommended: 1 }] },
    { prompt: "没有选项", options: [] },
    {}
  ]
  const { ask } = assistantCardView(
    cardOf(
      "ask_single",
      { kind: "ask_choice_questions", question: "怎么主张？", questions },
      { class: "ask" }
    ),
    NOW
  )
  expect(ask).toMatchObject({
    question: "怎么主张？",
    questions: [
      {
        id: "q-0",
        prompt: "赔偿",
        allowOther: true,
        options: [{ id: "opt-1", label: "全部主张", recommended: true }]
      },
      { id: "q-1", prompt: "没有选项", options: [] }
    ]
  })
})

it("the kind of a case is read off its cause of action, else off its title", () => {
  const badge = (cause: string | null) =>
    assistantCardView(cardOf("doc_insert", {}, { projectId: "case", projectTitle: "买卖合同" }), NOW, {
      causeOfAction: () => cause
    }).caseBadge
  expect([badge("民间借贷纠纷"), badge("其他"), badge(null)]).toEqual(["借", "买", "买"])
})

it.each([
  ["判决书.PDF", { label: "判决书", typeTag: "PDF" }],
  ["现场.HEIC", { label: "现场", typeTag: "JPG" }],
  ["v1.2", { label: "v1.2", typeTag: null }]
])("the source %s", (label, expected) => expect(assistantSourceChip(label)).toEqual(expected))
