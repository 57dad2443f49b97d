import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import { LOAN_CASE } from "@quarnix/shared/steward-samples/stewardSample"
import { STEWARD_SAMPLES } from "@quarnix/shared/steward-samples/stewardSamples"
import { DAY_MS, type PracticeCase } from "../practice/practiceCase.ts"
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
      "云澜律师事务所接受原告周砚秋的委托，指派本律师担任其诉讼代理人。结合庭审查明的事实，发表如下代理意见。",
      "一、原告已经交付全部借款。两笔转账的时间、金额与借条一致，被告在微信中两次确认收到。",
      "二、被告所称“投资款”没有依据。双方从未约定共担风险，被告按月支付的正是利息。",
      "三、利率没有超过合同成立时的司法保护上限，应当按照约定计算至实际清偿之日。",
      "综上，请求支持原告的全部诉讼请求。"
    ]
  },
  {
    id: "progress",
    title: "给林知夏的进展说明",
    stage: "案源接洽",
    caseName: "林知夏与栎岸餐饮劳动争议",
    daysAgo: 2,
    statusLabel: "已复制",
    paragraphsV2: [
      "林女士您好，仲裁庭已经排期，开庭前需要您准备工资流水和考勤记录的原件。",
      "对方昨天提交了一份打卡汇总，我们会在庭前书面质证。有任何疑问请随时联系我。"
    ]
  },
  {
    id: "intake",
    title: "收案材料目录",
    stage: "收案脱敏",
    caseName: "",
    daysAgo: 6,
    statusLabel: "已入卷",
    paragraphsV2: ["借条原件一份，银行转账回单两份，微信聊天记录十一页。"]
  }
]

const writtenDay = (time: number): string => {
  const [, month, day] = localDay(time).split("-").map(Number)
  return `${month} 月 ${day} 日`
}

/** A steward who has been at work for a while, and knows these cases. What is given takes the place of the usual. */
export const seedSteward = (
  now: number,
  cases: ReadonlyArray<PracticeCase>,
  given: Partial<VeskoraAssistantSnapshot> = {}
): VeskoraAssistantSnapshot => {
  const titles = new Set<string | null | undefined>([undefined, null, ...cases.map(({ title }) => title)])
  const at = (days: number, hour = 0) => new Date(now + days * DAY_MS + hour * 3_600_000).toISOString()
  const samples = STEWARD_SAMPLES.flatMap(({ card }) => card ?? [])
  const cards =
    given.waiting ??
    ofToday(
      samples.filter(({ projectTitle }) => titles.has(projectTitle)),
      now
    ).map((card) => ({ ...card, createdAt: at(0, -1) }))
  const kinds = [...new Set(cards.map(({ kind }) => kind))]
  const notice = { version: 1, status: "pending", class: "info", createdAt: at(0, -2) }
  return {
    generatedAt: at(0),
    today: at(0).slice(0, 10),
    runtimeStage: "ready",
    patrol: { lastRunAt: at(0, -1), lastTrigger: "morning", nextRunAt: at(1, -1) },
    patrolSummary: { at: at(0, -1), trigger: "morning", text: "最急的是周一的庭，借条原件还在当事人手里。" },
    waiting: cards,
    waitingCount: cards.length,
    doing: [],
    doneToday: [],
    snoozed: [],
    infoCards: [
      {
        ...notice,
        ...(titles.has(LOAN_CASE.projectTitle) && LOAN_CASE),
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
            text: "许青棠案的举证期限还有两天届满，伤残鉴定意见和护理费的票据都没有收齐，逾期提交可能不被采纳，今天就要联系当事人和医院"
          }
        ]
      }
    ],
    routines: [
      {
        id: "enforcement",
        title: "查执行进展",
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
      { id: "hello", role: "assistant", content: "早上好，今天要您点头的事都在这里。", createdAt: at(0, -1) }
    ],
    historyDays: [{ date: localDay(now - DAY_MS), messageCount: 2, summary: "核对了两份判决书的上诉期" }],
    rules: TIERS.map((rule) => ({ ...rule, scope: "全部案件" })),
    memories: [
      { id: "format", category: "style", content: "提交法院的文书用四号仿宋", updatedAt: at(-12) },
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
        startsAt: `${localDay(now - 7 * DAY_MS)}T08:30`,
        status: "active",
        executionMode: "agent",
        scope: "global",
        nextDate: localDay(now + DAY_MS)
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
    ...given
  }
}
