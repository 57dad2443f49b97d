import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import { SHOWCASE_DAY } from "@quarnix/shared/steward-samples/stewardSample"
import { STEWARD_SAMPLES } from "@quarnix/shared/steward-samples/stewardSamples"
import { DAY_MS } from "../practice/practiceCase.ts"
import { localDay } from "../workbench/workbench.ts"

/** The samples have a day of their own: here they are of today. */
const ofToday = <Sample>(sample: Sample, now: number): Sample => {
  const later = Math.round((now - Date.parse(SHOWCASE_DAY)) / DAY_MS) * DAY_MS
  const moved = (year: string | number, month: string, day: string) =>
    new Date(Date.parse(`${year}-${month.padStart(2, "0")}-${day.padStart(2, "0")}`) + later)
  const text = JSON.stringify(sample)
    .replace(/(\d{4})-(\d{2})-(\d{2})/g, (_, year, month, day) =>
      moved(year, month, day).toISOString().slice(0, 10)
    )
    .replace(/(\d{1,2}) 月 (\d{1,2}) 日/g, (_, month, day) => {
      const date = moved(SHOWCASE_DAY.slice(0, 4), month, day)
      return `${date.getUTCMonth() + 1} 月 ${date.getUTCDate()} 日`
    })
  return JSON.parse(text)
}

const TIERS = [
  { id: "deadlines", stage: "审理", boundary: "登记法定期限", tier: "ask" },
  { id: "files", stage: "收案脱敏", boundary: "新收材料归卷", tier: "auto" },
  { id: "letters", stage: "全部阶段", boundary: "给当事人和法院发送文字", tier: "human_only" }
]

/** A steward who has been at work for a while. */
export const seedSteward = (now: number): VeskoraAssistantSnapshot => {
  const at = (days: number, hour = 0) => new Date(now + days * DAY_MS + hour * 3_600_000).toISOString()
  const cards = ofToday(
    STEWARD_SAMPLES.flatMap(({ card }) => card ?? []),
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
        id: "notice-lawyer",
        kind: "finding",
        headline: [{ text: "对方换了律师——送达地址要重新确认" }]
      },
      {
        ...notice,
        id: "notice-deadline",
        kind: "deadline_warning",
        headline: [{ text: "举证期限还有 2 天" }]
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
    rules: TIERS.map((rule) => ({ ...rule, scope: "global" })),
    memories: [
      { id: "format", category: "文书", content: "提交法院的文书用四号仿宋", updatedAt: at(-12) },
      { id: "morning", category: "习惯", content: "上午九点以前不打电话给当事人", updatedAt: at(-30) }
    ],
    artifacts: [
      {
        id: "reply",
        title: "代理意见",
        stage: "一审",
        caseName: "周砚秋诉贺临川民间借贷",
        updatedAt: at(-1),
        statusLabel: "初稿",
        paragraphsV2: [
          "审判长、审判员：",
          "原告已经交付全部借款，两笔转账和借条能够相互印证。",
          "请求支持原告的全部诉讼请求。"
        ]
      }
    ]
  }
}
