import type {
  VeskoraAssistantCard,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import { blockFence } from "@quarnix/shared/blockExamples"
import { dayFrom } from "./days.ts"

// A steward whose program is newer than the phone's, and who leaves out, adds and writes otherwise what it likes.

const LOAN = { projectId: "借贷-苏晓棠", projectTitle: "苏晓棠诉陆既明民间借贷" }
const SALES = {
  projectId: "买卖-云岭",
  projectTitle: "云岭（上海）贸易有限公司诉顾某某、云岭（苏州）供应链管理有限公司等六被告买卖合同纠纷及反诉"
}

interface Brought extends Partial<Omit<VeskoraAssistantCard, "headline">> {
  readonly id: string
  readonly kind: string
  readonly says: string
}

const cardOf = (createdAt: string, { says, ...fields }: Brought): VeskoraAssistantCard => ({
  version: 1,
  status: "pending",
  class: "confirm",
  headline: [{ text: says }],
  createdAt,
  ...fields
})

/** Warnings, sums and days that do not come in the usual form. */
const proposals = (now: number): ReadonlyArray<Brought> => [
  {
    id: "conflict-as-text",
    kind: "conflict_intake",
    says: "陆某想委托我们起诉贺临川",
    payload: { client: "陆某", counterparties: [{ name: "贺临川" }], hits: ["贺临川（2024年曾委托本所）"] }
  },
  {
    id: "conflict-of-entity",
    kind: "conflict_intake",
    says: "霁川装饰想起诉远岸置业",
    payload: {
      client: "霁川装饰",
      counterparties: ["远岸置业有限公司"],
      hits: [{ entity: "远岸置业有限公司", note: "本所现委托人" }]
    }
  },
  {
    id: "clash",
    kind: "schedule_change",
    says: "拟加日程：与当事人面谈",
    ...LOAN,
    payload: {
      op: "create",
      title: "与当事人面谈",
      to: { startsAt: dayFrom(now, {}, "09:30") },
      conflicts: [{ title: "云岭案二审开庭", startsAt: dayFrom(now, {}, "09:30") }]
    }
  },
  {
    id: "whole-day",
    kind: "schedule_change",
    says: "拟加日程：看守所会见",
    payload: { op: "create", title: "看守所会见", to: { startsAt: dayFrom(now, { days: 4 }) } }
  },
  {
    id: "unknown-operation",
    kind: "schedule_change",
    says: "拟删日程：第二次开庭",
    ...LOAN,
    payload: { op: "delete", title: "第二次开庭", from: { startsAt: dayFrom(now, {}, "14:30") } }
  },
  {
    id: "cancelled",
    kind: "schedule_change",
    says: "拟取消日程：现场勘验",
    payload: { op: "cancel", title: "现场勘验", from: { startsAt: dayFrom(now, { days: 6 }, "09:00") } }
  },
  {
    id: "far-deadline",
    kind: "deadline_add",
    says: "拟加提醒：查封到期",
    ...SALES,
    payload: { title: "查封到期", dueDate: dayFrom(now, { days: 3, years: 3 }), periodLabel: "三年" }
  },
  {
    id: "unreadable-deadline",
    kind: "deadline_add",
    says: "拟加提醒：申请再审",
    payload: { title: "申请再审", triggerLabel: "判决生效", dueDate: "裁判生效后六个月内" }
  },
  {
    id: "paid-text",
    kind: "payment_record",
    says: "收到苏晓棠的律师费",
    ...LOAN,
    payload: { amount: "50000" }
  },
  {
    id: "paid-words",
    kind: "payment_record",
    says: "收到霁川装饰的顾问费",
    payload: { amount: "5万元", receivedOn: dayFrom(now, { days: -1 }) }
  },
  {
    id: "paid-cents",
    kind: "payment_record",
    says: "收到宏图建设的仲裁费",
    payload: { amountCents: "5000000" }
  },
  {
    id: "paid-dollars",
    kind: "payment_record",
    says: "收到云岭（上海）的境外汇款",
    payload: { amount: 50000, currency: "USD", method: "电汇" }
  },
  {
    id: "facts-as-numbers",
    kind: "case_facts",
    says: "从借条里读出三项要素",
    ...LOAN,
    payload: {
      facts: [
        { id: "amount", label: "借款本金", value: 500000, accepted: true },
        { id: "rate", label: "年利率", value: "10％", accepted: true },
        { id: "lender", label: "出借人", value: "________", accepted: true }
      ]
    }
  },
  {
    id: "another-case",
    kind: "file_triage",
    says: "新收材料：证据目录",
    ...LOAN,
    payload: {
      fileName: "证据目录（终稿）.pdf",
      summary: "落款处没有日期。",
      detectedProjectId: "离婚-韩清和",
      candidates: [{ ...LOAN, title: LOAN.projectTitle, reason: "当事人对得上" }],
      actions: [{ id: "file", label: "归入案卷", selected: true }]
    }
  },
  {
    id: "note-of-no-candidate",
    kind: "note_file",
    says: "把这条随记归到案子里",
    payload: {
      text: "让对方先付一半。",
      recordedAt: new Date(now - 3_600_000).toISOString(),
      selectedProjectId: "离婚-罗以宁",
      candidates: [{ projectId: "离婚-罗以宁" }, { ...LOAN, title: LOAN.projectTitle }]
    }
  },
  {
    id: "no-variants",
    kind: "outbound_message",
    says: "拟发话术：催陆既明还款",
    payload: {
      recipient: "陆既明",
      channel: "wechat",
      variants: [{ label: "正式", text: "请于三日内还款。" }]
    }
  },
  {
    id: "variants-of-one-id",
    kind: "outbound_message",
    says: "拟发话术：通知苏晓棠开庭",
    payload: {
      recipient: "苏晓棠",
      variants: [
        { id: "a", label: "亲切", text: "苏女士，今天九点半开庭，我在门口等您。" },
        { id: "a", label: "正式", text: "苏晓棠女士：本案定于今日9:30开庭。" }
      ]
    }
  },
  {
    id: "facts-of-one-id",
    kind: "case_facts",
    says: "从庭审笔录里读出两项要素",
    ...LOAN,
    payload: {
      facts: [
        { id: "date", label: "借款日", value: "2024-03-01", accepted: "false" },
        { id: "date", label: "还款日", value: "2024-09-01" }
      ]
    }
  },
  {
    id: "half-read",
    kind: "file_triage",
    says: "新收材料：传票",
    ...LOAN,
    payload: {
      fileName: { name: "传票.jpg" },
      docKind: "court_summons",
      candidates: ["离婚-韩清和", { ...LOAN, title: LOAN.projectTitle }],
      actions: ["归入案卷", { id: "remind" }]
    }
  },
  { id: "insert", kind: "doc_insert", says: "把新证据写入代理词", ...LOAN, payload: { text: "补充一段。" } },
  {
    id: "of-a-newer-steward",
    kind: "seal_request",
    says: "请在授权委托书上盖章",
    ...LOAN,
    payload: { copies: 2, document: "授权委托书" }
  }
]

const questions: ReadonlyArray<Brought> = [
  {
    id: "ask-date",
    kind: "ask_date",
    class: "ask",
    says: "送达日期",
    question: "判决书是哪天送达的？",
    options: [
      { id: "yesterday", label: "昨天" },
      { id: "monday", label: "周一" }
    ]
  },
  {
    id: "ask-nothing",
    kind: "ask_single",
    class: "ask",
    says: "底线",
    question: "调解的底线是多少？",
    options: []
  },
  {
    id: "ask-several",
    kind: "ask_single",
    class: "ask",
    says: "两件事要您定",
    payload: {
      questions: [{ question: "是否申请财产保全？", options: ["申请", "不申请"] }, "保全金额是多少？"]
    }
  }
]

const receipt = (id: string, says: string, summary: string): Brought => ({
  id,
  kind: "progress",
  says,
  status: "done",
  result: { summary, canUndo: false }
})

const RECEIPTS = [
  receipt("sent", "发送给贺临川的催款函", "已发送给贺临川，但被退回"),
  receipt("sorted", "整理证据目录", "已完成整理证据目录，缺 3 份原件需补"),
  receipt("booked", "登记回款：周砚秋", "已登记回款：周砚秋 3 万元，尚欠 2 万元"),
  receipt("moved", "更新开庭时间", "已更新开庭时间为1月5日10:00")
]

const MESSAGES: ReadonlyArray<string> = [
  `今天有两场庭撞在一起。\n\n${blockFence("brief", {
    title: "要紧的事",
    items: [
      { lead: 3, unit: "天", text: "举证期限届满" },
      { lead: 12.5, unit: "万元", text: "尾款" },
      { title: "2024年3月——2025年6月的流水缺失" }
    ]
  })}`,
  `看下面：\n\n${blockFence("brief", '{"items": [{"lead": "周一", "text": "开庭"},]}')}\n\n完。`,
  blockFence("choice", {
    reason: "两件事要您定",
    questions: [
      { prompt: "是否放弃上诉？", options: [{ label: "是" }, { label: "否" }] },
      { prompt: "是否同意调解？", options: [{ label: "是" }, { label: "否" }] }
    ]
  })
]

export const deskSteward = (now: number): Partial<VeskoraAssistantSnapshot> => {
  const at = (hours: number) => new Date(now + hours * 3_600_000).toISOString()
  const notice = (id: string, hours: number, says: string, kind = "deadline_warning") =>
    cardOf(at(hours), { id, kind, class: "info", says, ...LOAN })
  return {
    waiting: [...questions, ...proposals(now)].map((card) => cardOf(at(-1), card)),
    doneToday: RECEIPTS.map((card, index) =>
      cardOf(at(-3), { ...card, settledAt: new Date(now - index * 60_000).toISOString() })
    ),
    infoCards: [
      notice("counts-days", -72, "苏晓棠案的举证期限还有两天届满，今天就要联系当事人"),
      notice("dash", -26, "2024年3月——2025年6月的流水缺失", "finding")
    ],
    messages: MESSAGES.map((content, index) => ({
      id: `untidy-${index}`,
      role: "assistant",
      content,
      createdAt: at(-2 + index / 10)
    })),
    // Only a picture that comes along may be shown: any other tells its owner who looks.
    avatarDataUrl: "https://pictures.example.com/steward.png",
    artifacts: [],
    patrolSummary: { at: at(-1), trigger: "morning", text: "今天两场庭都在九点半。" }
  }
}
