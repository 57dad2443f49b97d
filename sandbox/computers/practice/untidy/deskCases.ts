import type { PracticeCase } from "../practiceCase.ts"
import { dayFrom } from "./days.ts"
import { DIVORCE_COMPLAINT, LOAN_COMPLAINT_DRAFT, SETTLEMENT_TEMPLATE, VERDICT_EXCERPT } from "./papers.ts"
import { UNTIDY_REPLIES } from "./replies.ts"
import { UNTIDY_WORK } from "./work.ts"

// Invented, but with all that real ones have: names alike, far days, half-filled papers. Today is a day in court.

const COURT = "北京市朝阳区人民法院"

export const LOAN: PracticeCase = {
  key: "借贷-苏晓棠",
  title: "苏晓棠诉陆既明民间借贷",
  cause: "民间借贷纠纷",
  stage: "一审",
  emoji: "💰",
  client: "苏晓棠（原告）",
  opponent: "陆既明",
  court: COURT,
  openedDaysAgo: 200,
  calendar: (now) => [
    { kind: "hearing", title: "第一次开庭", startsAt: dayFrom(now, {}, "09:30"), location: "第三法庭" },
    { kind: "hearing", title: "第二次开庭", startsAt: dayFrom(now, {}, "14:30"), location: "第三法庭" },
    { kind: "deadline", title: "提交质证意见", startsAt: dayFrom(now, {}, "12:00") }
  ],
  toDo: [
    { title: "寄出调解协议", day: 5 },
    { title: "整理证据", day: null }
  ],
  overview: (usual) => ({
    ...usual,
    caseNumber: "(2026)京0105民初12号",
    amountInDisputeCents: 500_000_00,
    // Of a long list only a part is sent.
    actions: { ...usual.actions, total: usual.actions.total + 4 },
    courtContacts: [
      {
        id: "judge",
        role: "court",
        roleLabel: "承办法官",
        name: "江法官",
        phone: "010-85998800、010-85998811",
        note: null
      }
    ]
  }),
  files: {
    "起诉状（终稿）.md": LOAN_COMPLAINT_DRAFT,
    "和解协议.md": SETTLEMENT_TEMPLATE,
    "证据/微信记录.txt": "陆既明：钱我会还的，先给10％。\n苏晓棠：好，说定了（截图为证）。"
  },
  copies: {
    "证据/借条.pdf": "notice.pdf",
    "证据/证据.pdf（资源）-2": "notice.pdf",
    "证据/借条 2024.12.25.pdf": "notice.pdf"
  },
  conversations: [...UNTIDY_REPLIES, ...UNTIDY_WORK]
}

const SALES: PracticeCase = {
  key: "买卖-云岭",
  title: "云岭（上海）贸易有限公司诉顾某某、云岭（苏州）供应链管理有限公司等六被告买卖合同纠纷及反诉",
  cause: "买卖合同纠纷",
  stage: "二审",
  emoji: "📦",
  client: "云岭（上海）贸易有限公司（反诉被告）",
  opponent: "顾某某、云岭（苏州）供应链管理有限公司等六人",
  court: "苏州市中级人民法院",
  openedDaysAgo: 1200,
  calendar: (now) => [
    { kind: "hearing", title: "二审开庭", startsAt: dayFrom(now, {}, "09:30"), location: "苏州中院第九法庭" },
    {
      kind: "other",
      title: "收到一审判决",
      startsAt: dayFrom(now, { days: -5, years: -1 }),
      allDay: true,
      completedAt: new Date(now - 300 * 86_400_000).toISOString()
    },
    { kind: "deadline", title: "查封到期", startsAt: dayFrom(now, { days: 3, years: 3 }), allDay: true },
    { kind: "deadline", title: "账户保全到期", startsAt: dayFrom(now, { days: -1, years: 1 }), allDay: true },
    ...[-1029, -572, -480, -350].map((days) => ({
      kind: "deadline",
      title: `缴纳保全费（第${-days}号通知）`,
      startsAt: dayFrom(now, { days }),
      allDay: true,
      readOnly: true
    })),
    {
      kind: "deadline",
      title: "每月对账",
      startsAt: dayFrom(now, { days: -25 }),
      allDay: true,
      recurring: true,
      readOnly: true
    }
  ],
  toDo: [{ title: "续行查封申请书", day: 1000 }],
  files: { "上诉状.md": SETTLEMENT_TEMPLATE },
  conversations: [
    {
      title: "云岭（上海）贸易有限公司诉顾某",
      turns: [
        {
          daysAgo: 340,
          ask: "一审判决什么时候到的？",
          answer: "{-370}送达，上诉期已经届满，上诉状在期限内寄出。"
        }
      ]
    }
  ]
}

const THEFT: PracticeCase = {
  key: "刑事-张某",
  title: "张*、李*、王*盗窃案",
  cause: "刑事案件",
  stage: "一审",
  emoji: "🔒",
  client: "张*（被告人）",
  opponent: "无",
  court: COURT,
  openedDaysAgo: 60,
  calendar: (now) => [
    {
      kind: "meeting",
      title: "看守所会见",
      startsAt: dayFrom(now, {}),
      allDay: true,
      location: "朝阳区看守所"
    },
    { kind: "hearing", title: "宣判", startsAt: dayFrom(now, { days: 12 }), allDay: true, location: COURT }
  ],
  files: { "判决书节录.md": VERDICT_EXCERPT },
  conversations: []
}

const divorce = (key: string, names: readonly [string, string, string], day: number): PracticeCase => ({
  key,
  title: "离婚纠纷",
  cause: "离婚纠纷",
  stage: "一审",
  emoji: "⚖️",
  client: `${names[0]}（原告）`,
  opponent: names[1],
  court: COURT,
  openedDaysAgo: 40,
  dates: [{ kind: "hearing", title: "开庭", day, time: "10:00" }],
  overview: (usual) => ({ ...usual, suggestions: { count: 0, preview: [] } }),
  files: { "起诉状.md": DIVORCE_COMPLAINT(...names) },
  conversations: [
    {
      title: "抚养费怎么算",
      turns: [{ daysAgo: 8, ask: "抚养费要多少？", answer: `${names[2]}的抚养费可以主张月收入的20%～30%。` }]
    }
  ]
})

const ARBITRATION: PracticeCase = {
  key: "仲裁-宏图",
  title: "宏图建设仲裁案",
  cause: "建设工程施工合同纠纷",
  stage: "仲裁",
  emoji: "🏗️",
  client: "宏图建设集团有限公司（第三人）",
  opponent: "远岸置业有限公司",
  court: "北京仲裁委员会",
  openedDaysAgo: 150,
  calendar: (now) => [
    {
      kind: "hearing",
      title: "仲裁庭审",
      startsAt: dayFrom(now, { days: -1 }),
      // The day after the last one.
      endsAt: dayFrom(now, { days: 2 }),
      allDay: true,
      location: "第二仲裁庭"
    },
    {
      kind: "meeting",
      title: "现场勘验",
      startsAt: dayFrom(now, { days: 6 }, "09:00"),
      endsAt: dayFrom(now, { days: 8 }, "17:00"),
      location: "工地"
    }
  ],
  files: { "申请书.txt": "请求：支付工程款 3,200,000 元。" },
  conversations: []
}

/** A contract of it has been reviewed. */
const ADVICE: PracticeCase = {
  key: "顾问-霁川",
  title: "霁川装饰常年法律顾问（含分公司、子公司及关联企业的合同审查与劳动用工专项服务）",
  cause: "非诉讼法律顾问",
  stage: "服务中",
  emoji: "📎",
  client: "霁川装饰工程有限公司",
  opponent: "无",
  court: "无",
  openedDaysAgo: 300,
  reviewedInVain: ["厂房租赁合同（终稿）.docx"],
  files: { "厂房租赁合同（终稿）.txt": "出租方：________\n承租方：霁川装饰工程有限公司\n租期：____年" },
  conversations: []
}

export const DESK_CASES: ReadonlyArray<PracticeCase> = [
  LOAN,
  SALES,
  THEFT,
  divorce("离婚-韩清和", ["韩清和", "许未央", "韩小满"], 4),
  divorce("离婚-罗以宁", ["罗以宁", "石景行", "石头"], 9),
  ARBITRATION,
  ADVICE
]
