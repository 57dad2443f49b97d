import type { CalendarDate } from "../../theme/time/calendarDate"

export type DeadlineCategory = "hard" | "limit" | "watch"
type DeadlineStage = "intake" | "first_instance" | "second_instance" | "arbitration" | "enforcement"
export type DeadlineUnit = "day" | "month" | "year"

export interface DeadlinePreset {
  readonly id: string
  readonly label: string
  /** "limit" binds a court or commission, "watch" the other side; everything else binds the client. */
  readonly category: DeadlineCategory
  readonly stage: DeadlineStage
  /** The event that the period runs from. */
  readonly baseEvent: string
  /** "specified": the court names the day, and the base date is the deadline. */
  readonly mode: "calculated" | "specified"
  readonly length?: number
  readonly unit?: DeadlineUnit
  readonly legalBasis: string
  /** The article by which a last day on a holiday moves to a workday. Blank if `legalBasis` names it already. */
  readonly rolloverBasis: string
  /** When the citation was last checked. */
  readonly verifiedAt: CalendarDate
  /**
   * "renewal" marks a freeze or seizure. It lapses on its very day, holiday or not, and must be renewed before,
   * so its deadline never moves to a later workday.
   */
  readonly reminderPreset: "standard" | "renewal"
  readonly hint: string
  readonly limitationNote: string
}

type PresetEntry = Pick<DeadlinePreset, "id" | "label" | "stage" | "baseEvent" | "legalBasis"> &
  Partial<
    Pick<DeadlinePreset, "category" | "reminderPreset" | "hint" | "limitationNote" | "rolloverBasis">
  > & {
    readonly period: readonly [length: number, unit: DeadlineUnit] | "specified"
  }

const preset = ({ period, ...entry }: PresetEntry): DeadlinePreset => ({
  category: "hard",
  reminderPreset: "standard",
  hint: "",
  limitationNote: "",
  rolloverBasis: "《民事诉讼法》第八十五条第三款",
  verifiedAt: "2026-09-11",
  ...(period === "specified" ? { mode: period } : { mode: "calculated", length: period[0], unit: period[1] }),
  ...entry
})

const LIMITATION = { limitationNote: "不发生中止、中断时的届满日" } as const

const RENEWAL = { reminderPreset: "renewal", hint: "续行手续须在期满前办理" } as const

const SEIZURE_RULES = "《最高人民法院关于适用〈中华人民共和国民事诉讼法〉的解释》第四百八十五条"

const PRESETS: ReadonlyArray<DeadlinePreset> = [
  preset({
    id: "laborArbitrationLimitation",
    label: "劳动仲裁申请时效",
    stage: "intake",
    period: [1, "year"],
    baseEvent: "知道或应当知道权利被侵害之日",
    legalBasis: "《劳动争议调解仲裁法》第二十七条",
    rolloverBasis: "《民法典》第二百零三条",
    ...LIMITATION,
    hint: "劳动关系存续期间因拖欠劳动报酬发生的争议不受一年限制，但劳动关系终止的自终止之日起一年内提出"
  }),
  preset({
    id: "civilLimitation",
    label: "诉讼时效（一般）",
    stage: "intake",
    period: [3, "year"],
    baseEvent: "知道或应当知道权利受损及义务人之日",
    legalBasis: "《民法典》第一百八十八条；《民法典》第二百零一条至第二百零三条",
    rolloverBasis: "",
    ...LIMITATION
  }),
  preset({
    id: "courtFee",
    label: "缴纳诉讼费",
    stage: "first_instance",
    period: [7, "day"],
    baseEvent: "收到交纳诉讼费用通知之日",
    legalBasis: "《诉讼费用交纳办法》第二十二条",
    hint: "逾期未交按撤诉处理"
  }),
  preset({
    id: "defense",
    label: "答辩期（含管辖权异议）",
    stage: "first_instance",
    period: [15, "day"],
    baseEvent: "收到起诉状副本之日",
    legalBasis: "《民事诉讼法》第一百二十八条、第一百三十条"
  }),
  preset({
    id: "evidence",
    label: "举证期限",
    stage: "first_instance",
    period: "specified",
    baseEvent: "法院指定",
    legalBasis: "《最高人民法院关于民事诉讼证据的若干规定》第五十一条",
    hint: "一审普通程序不少于十五日，具体以法院通知为准"
  }),
  preset({
    id: "arbitrationAwardSuit",
    label: "对仲裁裁决起诉",
    stage: "arbitration",
    period: [15, "day"],
    baseEvent: "收到仲裁裁决书之日",
    legalBasis: "《劳动争议调解仲裁法》第五十条；终局裁决劳动者起诉见第四十八条"
  }),
  preset({
    id: "employerRevokeAward",
    label: "用人单位申请撤销终局裁决",
    stage: "arbitration",
    period: [30, "day"],
    baseEvent: "收到仲裁裁决书之日",
    legalBasis: "《劳动争议调解仲裁法》第四十九条",
    category: "watch"
  }),
  preset({
    id: "judgmentAppeal",
    label: "判决上诉期",
    stage: "first_instance",
    period: [15, "day"],
    baseEvent: "判决书送达之日",
    legalBasis: "《民事诉讼法》第一百七十一条"
  }),
  preset({
    id: "rulingAppeal",
    label: "裁定上诉期",
    stage: "first_instance",
    period: [10, "day"],
    baseEvent: "裁定书送达之日",
    legalBasis: "《民事诉讼法》第一百七十一条"
  }),
  preset({
    id: "retrial",
    label: "申请再审",
    stage: "second_instance",
    period: [6, "month"],
    baseEvent: "判决、裁定发生法律效力之日",
    legalBasis: "《民事诉讼法》第二百一十六条"
  }),
  preset({
    id: "enforcement",
    label: "申请执行期间",
    stage: "enforcement",
    period: [2, "year"],
    baseEvent: "法律文书规定履行期间的最后一日",
    legalBasis: "《民事诉讼法》第二百五十条",
    ...LIMITATION
  }),
  preset({
    id: "freezeDeposit",
    label: "冻结银行存款续期",
    stage: "enforcement",
    period: [1, "year"],
    baseEvent: "冻结生效之日",
    legalBasis: SEIZURE_RULES,
    ...RENEWAL
  }),
  preset({
    id: "seizeMovable",
    label: "查封扣押动产续期",
    stage: "enforcement",
    period: [2, "year"],
    baseEvent: "查封、扣押生效之日",
    legalBasis: SEIZURE_RULES,
    ...RENEWAL
  }),
  preset({
    id: "seizeRealEstate",
    label: "查封不动产续期",
    stage: "enforcement",
    period: [3, "year"],
    baseEvent: "查封生效之日",
    legalBasis: SEIZURE_RULES,
    ...RENEWAL
  }),
  preset({
    id: "preservationSuit",
    label: "诉前保全后起诉",
    stage: "intake",
    period: [30, "day"],
    baseEvent: "保全措施采取之日",
    legalBasis: "《民事诉讼法》第一百零四条"
  }),
  preset({
    id: "arbitrationLimit",
    label: "仲裁审限",
    stage: "arbitration",
    period: [45, "day"],
    baseEvent: "仲裁委受理之日",
    legalBasis: "《劳动争议调解仲裁法》第四十三条",
    category: "limit",
    hint: "可延长十五日"
  }),
  preset({
    id: "trialLimitOrdinary",
    label: "一审审限（普通程序）",
    stage: "first_instance",
    period: [6, "month"],
    baseEvent: "立案之日",
    legalBasis: "《民事诉讼法》第一百五十二条",
    category: "limit"
  }),
  preset({
    id: "trialLimitSummary",
    label: "一审审限（简易程序）",
    stage: "first_instance",
    period: [3, "month"],
    baseEvent: "立案之日",
    legalBasis: "《民事诉讼法》第一百六十四条",
    category: "limit"
  }),
  preset({
    id: "appealLimit",
    label: "二审审限",
    stage: "second_instance",
    period: [3, "month"],
    baseEvent: "第二审立案之日",
    legalBasis: "《民事诉讼法》第一百八十三条",
    category: "limit"
  })
]

/** The periods by id, in the order in which every list shows them. */
export const DEADLINE_PRESETS: { readonly [id: string]: DeadlinePreset } = Object.fromEntries(
  PRESETS.map((entry) => [entry.id, entry])
)

export const listDeadlinePresets = (
  filter: {
    readonly includeSpecified?: boolean
    readonly category?: DeadlineCategory
    readonly stage?: DeadlineStage
  } = {}
): ReadonlyArray<DeadlinePreset> =>
  PRESETS.filter(
    ({ mode, category, stage }) =>
      (filter.includeSpecified !== false || mode !== "specified") &&
      (filter.category === undefined || filter.category === category) &&
      (filter.stage === undefined || filter.stage === stage)
  )
