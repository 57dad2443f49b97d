import type { PracticeCase } from "../practiceCase.ts"
import { dayFrom } from "./days.ts"
import { LOAN } from "./deskCases.ts"

/** What the lawyer takes home: one case of her own there, and an older copy of one from the office. */
export const LAPTOP_CASES: ReadonlyArray<PracticeCase> = [
  {
    key: "借贷-孟繁之",
    title: "孟繁之诉裴远山民间借贷",
    cause: "民间借贷纠纷",
    stage: "一审",
    emoji: "🏠",
    client: "孟繁之（原告）",
    opponent: "裴远山",
    court: "北京市海淀区人民法院",
    openedDaysAgo: 90,
    calendar: (now) => [
      { kind: "hearing", title: "开庭", startsAt: dayFrom(now, { days: 3 }, "09:30"), location: "第五法庭" },
      { kind: "deadline", title: "查封到期", startsAt: dayFrom(now, { days: 3, years: 2 }), allDay: true }
    ],
    toDo: [{ title: "打印证据", day: 2 }],
    files: { "证据/借条.txt": "借条（原件在当事人处）" },
    conversations: [
      {
        title: "需要哪些证据",
        turns: [{ daysAgo: 9, ask: "要带什么？", answer: "借条原件、转账凭证和身份证。" }]
      }
    ]
  },
  {
    ...LOAN,
    calendar: (now) => [
      { kind: "hearing", title: "第一次开庭", startsAt: dayFrom(now, {}, "09:30"), location: "第三法庭" }
    ],
    toDo: [],
    conversations: LOAN.conversations.slice(0, 1)
  }
]
