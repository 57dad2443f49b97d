import type { PracticeQuickPlay } from "../chat/chatRows"

// Ready-made requests that lawyers often need.

const ALL = "全部"

export const PRACTICE_CATEGORIES = [
  ALL,
  "案源接洽",
  "收案归档",
  "证据研判",
  "文书庭审",
  "日程协同",
  "请款收尾",
  "案件跟进"
] as const
export type PracticeCategory = (typeof PRACTICE_CATEGORIES)[number]

/** The number of categories, without "all". */
export const PRACTICE_CATEGORY_COUNT = PRACTICE_CATEGORIES.filter((category) => category !== ALL).length

/** Sent at one touch. */
export const PRACTICE_QUICK_PLAYS: ReadonlyArray<PracticeQuickPlay> = [
  {
    tag: "今天",
    tone: "signal",
    label: "盘点今天最急的三件事",
    prompt: "帮我盘一遍今天最急的开庭、期限和待回消息，按轻重排个序。"
  },
  {
    tag: "期限",
    tone: "danger",
    label: "核对本周法定届满日",
    prompt:
      "把本周和下周所有举证、上诉和保全期限重新核一遍，标出举证、上诉期限中需要顺延节假日的；保全期限不顺延。"
  },
  {
    tag: "回复",
    tone: "signal",
    label: "拟一段当事人进度汇报",
    prompt: "帮我按稳妥版和直接版各拟一段给当事人的最新案件进度微信。"
  },
  {
    tag: "跟进",
    tone: "signal",
    label: "查一下在跟进事项进展",
    prompt: "帮我汇总目前所有持续跟进事项的最新状态，看看哪件需要我拍板。"
  }
]

/** A blank of a template. */
export interface PracticePromptSlot {
  /** The name between the template's brackets. */
  readonly key: string
  readonly label: string
  readonly defaultValue: string
}

export interface PracticePrompt {
  readonly id: string
  readonly category: Exclude<PracticeCategory, typeof ALL>
  readonly badge: string
  readonly badgeTone: "signal" | "ok" | "danger"
  readonly title: string
  readonly preview: string
  readonly template: string
  readonly slots: ReadonlyArray<PracticePromptSlot>
}

/** The blank that is filled with the name of the current case. */
export const CASE_KEY = "案名"

const CASE: PracticePromptSlot = { key: CASE_KEY, label: "所属案子", defaultValue: "当前在办案" }

export const PRACTICE_PROMPTS: ReadonlyArray<PracticePrompt> = [
  {
    id: "p-deadline",
    category: "日程协同",
    badge: "记期限",
    badgeTone: "signal",
    title: "按传票/裁定推算法定期限并加提醒",
    preview: "自动识别送达日、顺延节假日并整理期限待确认",
    template:
      "按 [案名] 刚收到的法院文书，以 [日期] 为送达起算日推算举证和答辩期限，顺延节假日后整理给我确认。",
    slots: [CASE, { key: "日期", label: "送达日期", defaultValue: "今天" }]
  },
  {
    id: "p-wechat",
    category: "案源接洽",
    badge: "微信草稿",
    badgeTone: "ok",
    title: "拟两版发给当事人的进展/风险沟通话术",
    preview: "同时给稳妥版与直接版，确认后一键复制发微信",
    template: "就 [案名] 的 [事项]，帮我分别拟一版稳妥克制、一版直给结论的微信回复草稿，供我发给委托人。",
    slots: [CASE, { key: "事项", label: "沟通事项", defaultValue: "合同核心条款修改意见" }]
  },
  {
    id: "p-fee",
    category: "请款收尾",
    badge: "请款函草稿",
    badgeTone: "signal",
    title: "按委托协议节点生成阶段请款函",
    preview: "引用节点完成情况与收款明细，生成规范请款说明",
    template:
      "依据 [案名] 委托代理协议的 [节点]，起草一份正式的阶段律师费请款说明函，写明已完成工作和付款指引。",
    slots: [CASE, { key: "节点", label: "请款节点", defaultValue: "一审庭前证据交换完成" }]
  },
  {
    id: "p-conflict",
    category: "收案归档",
    badge: "利冲检索",
    badgeTone: "danger",
    title: "新案源利冲检索并预建案卷",
    preview: "比对现有委托人与关联方，标出潜在冲突再建案",
    template: "帮我检索新咨询案源 [委托人] 诉 [相对方] 是否存在利益冲突，如无冲突就起草建案确认卡。",
    slots: [
      { key: "委托人", label: "拟委托人", defaultValue: "新咨询客户" },
      { key: "相对方", label: "相对方", defaultValue: "对方公司" }
    ]
  },
  {
    id: "p-evidence",
    category: "证据研判",
    badge: "补证清单",
    badgeTone: "signal",
    title: "对照诉请列出待补强证据缺口",
    preview: "逐项检查原件核对状态并生成待办补证卡片",
    template: "对照 [案名] 的核心诉讼请求，检查现有卷宗里还缺哪些关键证据原件或佐证，按优先级列出补证清单。",
    slots: [CASE]
  },
  {
    id: "p-court",
    category: "文书庭审",
    badge: "庭前提纲",
    badgeTone: "signal",
    title: "梳理开庭焦点与质证反驳提纲",
    preview: "汇总争议焦点、我方举证逻辑与对方可能抗辩点",
    template:
      "为 [案名] 整理一份简明的庭前准备清单，包含核心争议焦点、质证意见要点和需要当庭核实的事实问题。",
    slots: [CASE]
  },
  {
    id: "p-routine",
    category: "案件跟进",
    badge: "持续跟进",
    badgeTone: "signal",
    title: "设一条持续跟进事项，有变化再报我",
    preview: "按间隔自动检查进展，无变化不打扰",
    template: "帮我持续跟进 [事项]，每隔 [频率] 查一次，有新动向再在对话里提醒我。",
    slots: [
      { key: "事项", label: "跟进事项", defaultValue: "法院排期与保全裁定进展" },
      { key: "频率", label: "检查频率", defaultValue: "6 小时" }
    ]
  }
]

export const promptsOf = (category: PracticeCategory): ReadonlyArray<PracticePrompt> =>
  category === ALL ? PRACTICE_PROMPTS : PRACTICE_PROMPTS.filter((prompt) => prompt.category === category)
