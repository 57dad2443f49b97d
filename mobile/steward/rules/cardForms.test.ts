import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { expect, it } from "vitest"
import { confirmAction } from "../today/confirmAction"
import { askSteps } from "./askAnswers"
import { assistantCardView } from "./assistantCardView"
import { assistantCardActions } from "./cardActions"
import { primaryAction, proposedChoices } from "./cardChoices"

// Stewards write the same thing in many forms. Whatever the form, the lawyer reads what she decides on, or decides it at
// the computer.

const NOW = new Date(2026, 11, 25, 9).getTime()

/** What the lawyer reads on a card that she may approve, and the labels of its button on the card and in the day's list. */
const seen = (kind: string, payload: unknown, fields: Partial<VeskoraAssistantCard> = {}) => {
  const card: VeskoraAssistantCard = {
    id: "card",
    version: 1,
    status: "pending",
    class: "confirm",
    kind,
    headline: [{ text: "标题" }],
    createdAt: "2026-12-25T08:00",
    payload,
    ...fields
  }
  const view = assistantCardView(card, NOW)
  const { body, conflictHits, facts, figure, note, triage } = view
  const policy = { actions: true, approveKinds: [kind], undoKinds: [] }
  const choices = proposedChoices(view)
  const texts = [
    figure?.value,
    body.type === "quote" ? body.text : null,
    ...(body.type === "rows" ? body.rows.map(({ label, value }) => `${label} ${value}`) : []),
    ...conflictHits.map(({ name, role }) => `${name} ${role}`),
    ...facts.map(({ label, value }) => `${label} ${value}`),
    ...(triage?.actions.map(({ label }) => label) ?? []),
    note
  ]
  return [
    texts.filter(Boolean).join("；"),
    primaryAction({ card, view, choices }, assistantCardActions(card, policy))?.label ?? null,
    confirmAction(card, view, choices, policy)?.label ?? null
  ]
}

const AT_COMPUTER = [null, null]
const twice = (label: string) => [label, label]
/** A card with a warning has no button in the day's list, because the warning must be read first. */
const warned = (label: string) => [label, null]

const hits = (value: unknown) => ({ hits: value })
const appointment = (startsAt: unknown, more = {}) => ({ op: "create", to: { startsAt }, ...more })

it.each<[kind: string, payload: unknown, reads: string, buttons: ReadonlyArray<string | null>]>([
  ["conflict_intake", hits(["贺临川（曾委托本所）"]), "贺临川（曾委托本所） 关联方命中", warned("建案")],
  ["conflict_intake", hits([{ entity: "贺临川", note: "现委托人" }]), "贺临川 现委托人", warned("建案")],
  ["conflict_intake", hits({ reason: "现委托人" }), "现委托人 关联方命中", warned("建案")],
  ["conflict_intake", hits([{ id: "p-1" }]), "一处没有写明的事项 关联方命中", warned("建案")],
  ["conflict_intake", hits([null, "", {}]), "", twice("建案")],
  ["conflict_intake", hits(["无", "未检出冲突", "经检索，暂未发现利益冲突。"]), "", twice("建案")],
  ["conflict_intake", hits([{ party: "贺临川", result: "未命中" }]), "", twice("建案")],
  ["conflict_intake", hits("无明显冲突"), "无明显冲突 关联方命中", warned("建案")],
  ["conflict_intake", hits([{ name: "贺临川", note: "无" }]), "贺临川 无", warned("建案")],
  ["conflict_intake", { hits: [], conflicts: ["贺临川"] }, "贺临川 关联方命中", warned("建案")],
  ["conflict_intake", { counterparties: [{ name: "贺临川" }, "万榆"] }, "相对方 贺临川、万榆", twice("建案")],
  ["conflict_intake", [{ hits: ["贺临川"] }], "", AT_COMPUTER],

  ["schedule_change", appointment("2026-12-28"), "时间 12 月 28 日 全天", twice("加入日程")],
  ["schedule_change", appointment("2026-12-28T00:00"), "时间 12 月 28 日 全天", twice("加入日程")],
  ["schedule_change", appointment("2026-12-28 09:30"), "时间 12 月 28 日 09:30", twice("加入日程")],
  ["schedule_change", appointment("2026-12-28T09:30:00+08:00"), "时间 12 月 28 日 09:30", twice("加入日程")],
  ["schedule_change", appointment("2026-12-28T01:30:00.000Z"), "时间 12 月 28 日 09:30", twice("加入日程")],
  ["schedule_change", appointment("下周二下午"), "时间 下周二下午", AT_COMPUTER],
  ["schedule_change", appointment("12/28"), "时间 12/28", AT_COMPUTER],
  ["schedule_change", appointment(null), "", AT_COMPUTER],
  [
    "schedule_change",
    appointment("2026-12-28", { conflicts: [{ title: "仲裁", startsAt: "2026-12-28T09:00" }] }),
    "时间 12 月 28 日 全天；和仲裁冲突",
    warned("仍然加入")
  ],
  [
    "schedule_change",
    { op: "delete", from: { startsAt: "2026-12-28" } },
    "原定 12 月 28 日 全天",
    AT_COMPUTER
  ],

  [
    "schedule_change",
    { op: "create", to: { date: "2026-12-28", hour: 9 } },
    "时间 2026-12-28，9",
    AT_COMPUTER
  ],

  ["deadline_add", { dueDate: "月底", periodLabel: 15 }, "期限 15；届满 月底", AT_COMPUTER],
  ["deadline_add", { dueDate: "2026-12-28 或 30" }, "届满 2026-12-28 或 30", AT_COMPUTER],
  ["deadline_add", { dueDate: "2027-02-30" }, "届满 2027-02-30", AT_COMPUTER],
  [
    "deadline_add",
    { dueDate: "2026-12-28", triggerDate: "2026-12-25" },
    "12月28日；起算 12 月 25 日；届满 12 月 28 日",
    twice("加入期限")
  ],

  ["payment_record", { amount: "50000" }, "¥50,000", twice("登记回款")],
  ["payment_record", { amount: "5万元" }, "5万元", twice("登记回款")],
  ["payment_record", { amount: 5, unit: "万元" }, "5万元", twice("登记回款")],
  ["payment_record", { amountText: "5万元", unit: "万元" }, "5万元", twice("登记回款")],
  ["payment_record", { amountCents: "5000000" }, "¥50,000", twice("登记回款")],
  ["payment_record", { amount: 50000, currency: "USD" }, "50,000 USD", AT_COMPUTER],
  ["payment_record", { amountCents: 5000000, currency: "人民币" }, "¥50,000", twice("登记回款")],
  ["payment_record", { amount: "5万", currency: "美元" }, "5万 美元", AT_COMPUTER],
  ["payment_record", { amountText: "5万港元" }, "5万港元", AT_COMPUTER],
  ["payment_record", { amount: [5], method: "转账" }, "", AT_COMPUTER],
  ["fee_request", { amount: "50,000" }, "¥50,000", AT_COMPUTER],
  [
    "outbound_message",
    { variants: [{ id: "a", text: " " }] },
    "另有 1 版没有读出，请到电脑上查看。",
    AT_COMPUTER
  ],
  ["outbound_message", { text: "您好" }, "您好", AT_COMPUTER],
  ["outbound_message", { variants: [{ id: "a", text: ["您好", "再见"] }] }, "您好\n再见", twice("复制文字")],

  [
    "case_facts",
    {
      facts: [
        { label: "本金", value: 300_000 },
        { label: "担保", value: false },
        { label: "利息", value: {} }
      ]
    },
    "本金 300000；担保 否；没有读出内容：利息。请到电脑上核对。",
    warned("写入档案")
  ],
  ["case_facts", { facts: "" }, "", AT_COMPUTER],
  [
    "case_facts",
    { facts: [{ label: "本金", value: 120, unit: "万元" }] },
    "本金 120万元",
    ["写入档案", null]
  ],
  ["file_triage", { actions: ["归卷", { detail: "改名" }] }, "归卷；改名", warned("确认办理")],
  [
    "file_triage",
    { actions: ["归卷", { id: "x" }], candidates: ["周砚秋案", { title: "买卖合同" }] },
    "归卷；另有 1 步没有读出，请到电脑上查看。\n也可能是周砚秋案、买卖合同，请在案件列表里选。",
    warned("确认办理")
  ],

  ["autonomy_grant", { toTier: "human_only" }, "", warned("确认调整")],
  ["autonomy_grant", { toTier: "everything" }, "", AT_COMPUTER],
  ["autonomy_grant", { actionKind: "wire_transfer", reason: "都同意过" }, "都同意过", AT_COMPUTER],
  [
    "automation_add",
    { frequency: "每两周", startsAt: "2026-12-28" },
    "频率 每两周；开始时间 12 月 28 日；执行方式 仅提醒",
    twice("开启定时任务")
  ],
  ["automation_add", { frequency: "weekly", executionMode: "silent" }, "频率 每周", AT_COMPUTER],
  ["specialist_handoff", { roleId: "ip_counsel", title: "查新" }, "任务 查新", AT_COMPUTER],
  ["specialist_handoff", { role: ["drafter", "reviewer"] }, "", AT_COMPUTER],
  ["routine_add", { intervalHours: "12" }, "多久查一次 每 12 小时", twice("开始跟进")],
  ["routine_add", { intervalHours: -5 }, "多久查一次 -5", AT_COMPUTER],

  ["local_fs_write", { ops: [{ op: "delete", path: "借条.pdf" }] }, "其他操作 借条.pdf", AT_COMPUTER],
  ["local_fs_write", { ops: [{ op: "rename", from: "借条.pdf" }] }, "改名 借条.pdf", AT_COMPUTER],
  ["local_fs_write", { ops: ["删除全部"] }, "其他操作 删除全部", AT_COMPUTER],
  ["office_export", { filename: 2026 }, "文件位置 2026", AT_COMPUTER],
  ["hologram", { text: "投影到法庭" }, "投影到法庭", AT_COMPUTER],
  ["doc_insert", { text: "补充一段。" }, "补充一段。", twice("批准入卷")],
  [
    "doc_insert",
    { text: "改第三条。", detail: "删去第四条。", paragraphs: ["另加一条。"] },
    "改第三条。\n删去第四条。\n另加一条。",
    twice("批准入卷")
  ],
  ["doc_insert", { docId: "d-1", paragraphs: ["第一段", "第二段"] }, "第一段\n第二段", twice("批准入卷")]
])("%s with %j", (kind, payload, reads, buttons) => {
  expect(seen(kind, payload)).toEqual([reads, ...buttons])
})

it("a card of which no version can be named is decided at the computer", () => {
  const card = { id: "c", status: "pending", class: "confirm", kind: "doc_insert", createdAt: "" }
  const policy = { actions: true, approveKinds: ["doc_insert"], undoKinds: [] }
  expect(Object.values(assistantCardActions({ ...card, headline: [] }, policy))).not.toContain(true)
})

it("a card that says nothing at all is decided at the computer", () => {
  expect(seen("doc_insert", null, { headline: [] })).toEqual(["", ...AT_COMPUTER])
})

it("another try is warned of like the first", () => {
  const card = { status: "failed", statusNote: "没有连上" }
  expect(seen("schedule_change", appointment("2026-12-28", { conflicts: "仲裁" }), card)).toEqual([
    "时间 12 月 28 日 全天；没有连上 · 和仲裁冲突",
    "重试",
    null
  ])
})

it.each([
  ["of a kind that is new", { class: "ask", kind: "ask_date" }],
  ["that passes for a proposal", { class: "confirm", kind: "ask_single" }]
])("a question %s can be answered", (_, fields) => {
  const card = { id: "q", version: 1, status: "pending", headline: [], createdAt: "", ...fields }
  const payload = { question: "哪一天？", options: ["周一", { label: 15 }] }
  expect(assistantCardView({ ...card, payload }, NOW).ask).toMatchObject({
    question: "哪一天？",
    options: [{ label: "周一" }, { label: "15" }]
  })
})

it("a no between quotation marks is one", () => {
  const card = { id: "c", version: 1, status: "pending", class: "confirm", headline: [], createdAt: "" }
  const facts = [{ value: "5 万元", accepted: "false" }, { value: "1 万元" }]
  expect(assistantCardView({ ...card, kind: "case_facts", payload: { facts } }, NOW).facts).toMatchObject([
    { accepted: false },
    { accepted: true }
  ])
})

const YES_NO = ["是", "否"]

it.each<[payload: object, question: string, tapped: ReadonlyArray<string>, inTurn: ReadonlyArray<string>]>([
  [
    {
      kind: "ask_choice_questions",
      questions: [{ question: "上诉？", options: YES_NO }, "调解？"]
    },
    "标题",
    [],
    ["上诉？", "调解？"]
  ],
  [
    { questions: [{ prompt: "上诉？", options: YES_NO }, { prompt: "调解？" }] },
    "标题\n上诉？（是／否）\n调解？",
    [],
    []
  ],
  [
    {
      kind: "ask_choice_questions",
      questions: [
        { id: "q", prompt: "上诉？" },
        { id: "q", prompt: "调解？" }
      ]
    },
    "标题\n上诉？\n调解？",
    [],
    []
  ],
  [{ options: { yes: "是", no: "否" } }, "标题\n是，否", [], []],
  [{ options: ["是", { id: "no" }] }, "标题\n另有 1 个选项没有读出，请到电脑上查看。", ["是"], []]
])(
  "of the question %j all is read, and what can't be tapped is answered in words",
  (payload, ...expected) => {
    const card = { id: "q", version: 1, status: "pending", class: "ask", kind: "ask_single", createdAt: "" }
    const { ask } = assistantCardView({ ...card, headline: [{ text: "标题" }], payload }, NOW)
    const { options, question, questions = [] } = ask!
    expect([question, options.map(({ label }) => label), questions.map(({ prompt }) => prompt)]).toEqual(
      expected
    )
    expect(askSteps(ask!).every(({ allowOther }) => allowOther)).toBe(true)
  }
)
