import type {
  VeskoraAssistantCard,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import { LOAN_CASE } from "@quarnix/shared/steward-samples/stewardSample"
import { STEWARD_SAMPLES } from "@quarnix/shared/steward-samples/stewardSamples"
import { DAY_MS, dayFrom, type PracticeCase } from "../practice/practiceCase.ts"
import { localDay } from "../workbench/workbench.ts"
import { ofToday } from "./ofToday.ts"

const TIERS = [
  { id: "deadlines", stage: "审理", boundary: "登记法定期限", tier: "ask" },
  { id: "files", stage: "收案脱敏", boundary: "新收材料归卷", tier: "auto" },
  { id: "letters", stage: "全部阶段", boundary: "给当事人和法院发送文字", tier: "human_only" }
]

const ARTIFACTS = [
  {
    id: "reply",
    title: "代理意见",
    stage: "文书庭审",
    caseName: "周砚秋诉贺临川民间借贷",
    daysAgo: 1,
    statusLabel: "待你确认",
    paragraphsV2: [
      "审判长、审判员：",
      "云澜市青梧律师事务所接受原告周砚秋的委托，指派本律师担任其诉讼代理人。结合双方提交的证据，发表如下代理意见。",
      "一、原告已经交付全部借款。两笔转账的时间、金额与借条一致，合计三十万元。",
      "二、被告称第二笔十万元是“货款”，没有依据。双方从未有过买卖，被告也拿不出合同、送货单或者对账记录。",
      "三、利率没有超过合同成立时的司法保护上限，应当按照约定计算至实际清偿之日。",
      "综上，请求支持原告的全部诉讼请求。"
    ]
  },
  {
    id: "progress",
    title: "给林知夏的进展说明",
    stage: "案源接洽",
    caseName: "林知夏与栎岸餐饮劳动争议",
    daysAgo: 1,
    statusLabel: "已复制",
    paragraphsV2: [
      "林女士您好，仲裁庭已经排期，开庭前需要您准备劳动合同和工资流水的原件。",
      "对方刚提交了一份打卡汇总，我们会在庭前书面质证。有任何疑问请随时联系我。"
    ]
  },
  {
    id: "intake",
    title: "收案材料目录",
    stage: "收案脱敏",
    caseName: "",
    daysAgo: 130,
    statusLabel: "已入卷",
    paragraphsV2: ["借条复印件一份，银行转账回单两份，微信聊天记录九页。"]
  }
]

const writtenDay = (time: number): string => {
  const [, month, day] = localDay(time).split("-").map(Number)
  return `${month} 月 ${day} 日`
}

/** The kinds of cards that wait for the lawyer of these cases at first. The conversation opens at the last one. */
const WAITING = [
  "outbound_message",
  "deadline_add",
  "schedule_change",
  "evidence_gap",
  "failed",
  "case_facts",
  "file_triage",
  "note_file",
  "fee_request",
  "ask_single",
  "ask_fill",
  "computer_act",
  "autonomy_grant"
]

/** The kinds of cards that are about no case, and can wait on any computer. */
const ABOUT_NO_CASE = ["memory_remember", "automation_add"]

/** A card of every kind, by the kind, with dates that fit those of the cases. */
export const sampleCards = (firstDay: number): ReadonlyMap<string, VeskoraAssistantCard> =>
  new Map(STEWARD_SAMPLES.flatMap(({ card, kindKey }) => (card ? [[kindKey, ofToday(card, firstDay)]] : [])))

/** A steward who has been at work for a while, and knows these cases. `given` takes the place of the usual content. */
export const seedSteward = (
  now: number,
  cases: ReadonlyArray<PracticeCase>,
  given: Partial<VeskoraAssistantSnapshot> = {}
): VeskoraAssistantSnapshot => {
  const titles = new Set<string | null | undefined>([undefined, null, ...cases.map(({ title }) => title)])
  const at = (days: number, hour = 0) => new Date(now + days * DAY_MS + hour * 3_600_000).toISOString()
  const knowsTheLoan = titles.has(LOAN_CASE.projectTitle)
  const samples = sampleCards(now)
  const cards =
    given.waiting ??
    (knowsTheLoan ? WAITING : ABOUT_NO_CASE)
      .map((kind) => samples.get(kind)!)
      .filter(({ projectTitle }) => titles.has(projectTitle))
      .map((card) => ({ ...card, createdAt: at(0, -1) }))
  const kinds = [...new Set([...samples.values(), ...cards].map(({ kind }) => kind))]
  const nextMonday = now + (8 - (new Date(now).getDay() || 7)) * DAY_MS
  const notice = { version: 1, status: "pending", class: "info", createdAt: at(0, -2) }
  return {
    generatedAt: at(0),
    today: at(0).slice(0, 10),
    runtimeStage: "ready",
    patrol: { lastRunAt: at(0, -1), lastTrigger: "morning", nextRunAt: at(1, -1) },
    patrolSummary: {
      at: at(0, -1),
      trigger: "morning",
      text: knowsTheLoan
        ? "最急的是借款案的举证期限，通话录音还没有转成文字。"
        : "这台电脑上的案件没有新的情况。"
    },
    waiting: cards,
    waitingCount: cards.length,
    doing: [],
    doneToday: [],
    snoozed: [],
    infoCards: knowsTheLoan
      ? [
          {
            ...notice,
            ...LOAN_CASE,
            id: "notice-lawyer",
            kind: "finding",
            headline: [{ text: "对方换了律师——送达地址要重新确认" }]
          },
          {
            ...notice,
            id: "notice-deadline",
            kind: "deadline_warning",
            headline: [
              {
                text: `周砚秋案的举证期限 ${writtenDay(dayFrom(now, 2))}届满，通话录音的文字稿和银行盖章的流水都没有收齐，逾期提交可能不被采纳，请尽快联系当事人和银行`
              }
            ]
          }
        ]
      : [],
    routines: [
      {
        id: "enforcement",
        title: "查送达进展",
        cadence: "每天",
        enabled: true,
        runCount: 4,
        nextRunAt: at(1)
      },
      { id: "leads", title: "看新的财产线索", cadence: "每周", enabled: false }
    ],
    truncated: false,
    mobileActions: { approveKinds: kinds, undoKinds: kinds },
    conversationId: "steward",
    conversationStatus: "idle",
    messages: [
      { id: "hello", role: "assistant", content: "您好，今天要您点头的事都在这里。", createdAt: at(0, -1) }
    ],
    historyDays: [{ date: localDay(now - DAY_MS), messageCount: 2, summary: "登记了借款案的举证期限" }],
    rules: TIERS.map((rule) => ({ ...rule, scope: "全部案件" })),
    memories: [
      { id: "format", category: "style", content: "给当事人的文字不超过三段", updatedAt: at(-12) },
      { id: "morning", category: "preference", content: "上午九点以前不打电话给当事人", updatedAt: at(-30) }
    ],
    memoryEntities: [
      {
        id: "zhou",
        kind: "person",
        name: "周砚秋",
        roleHint: "委托人",
        traits: ["下午方便接电话", "文件要纸质的"],
        updatedAt: at(-9)
      },
      {
        id: "court",
        kind: "court",
        name: "青梧区人民法院",
        roleHint: "审理法院",
        traits: [],
        updatedAt: at(-20)
      }
    ],
    schedulePreferences: {
      briefTime: "08:30",
      weeklyAgenda: { weekday: 1, time: "08:30" },
      weeklyWrap: { weekday: 5, time: "17:30" },
      monthlyStart: { day: 1, time: "09:00" },
      monthlyReconcileDays: 3,
      dueReminder: true,
      quietHours: { from: "22:00", to: "08:00" }
    },
    recurringTasks: [
      {
        id: "weekly-round",
        title: "周一盘点本周开庭与期限",
        frequency: "weekly",
        startsAt: `${localDay(nextMonday - 14 * DAY_MS)}T08:30`,
        status: "active",
        executionMode: "agent",
        scope: "global",
        nextDate: localDay(nextMonday)
      },
      {
        id: "reconcile",
        title: "月末核对律师费到账",
        frequency: "monthly",
        startsAt: `${localDay(now - 20 * DAY_MS)}T17:00`,
        status: "paused",
        executionMode: "remind",
        scope: "global"
      }
    ],
    artifacts: ARTIFACTS.filter(({ caseName }) => titles.has(caseName || null)).map(
      ({ daysAgo, ...artifact }) => ({
        ...artifact,
        updatedAt: writtenDay(now - daysAgo * DAY_MS)
      })
    ),
    // Without the loan case, the steward has had nothing to do yet: it has no history and no papers, and knows nobody.
    ...(!knowsTheLoan && { historyDays: [], memoryEntities: [], artifacts: [] }),
    ...given
  }
}
