import { localDateKey, plusMonths } from "../../theme/time/calendarDate"

/** Yearly figures per resident, in cents, for the whole region and for its towns and countryside. */
export interface ResidentsFigure {
  readonly overall: number
  readonly urban: number
  readonly rural: number
}

/** The statutory and statistical figures of one region, each group with its source and the day it was checked. */
export interface RegionParams {
  readonly id: string
  readonly label: string
  /** The name as it reads inside a sentence. */
  readonly shortLabel: string
  readonly minMonthlyWageCents: number
  /** The average of the previous year. It caps severance, and work injury subsidies are multiples of it. */
  readonly avgMonthlyWageCents: number
  /** How many years of severance count at most, once the wage is capped. */
  readonly severanceCapYears: number
  readonly payDaysPerMonth: number
  readonly workInjury: {
    /** Months by disability level. A level without an entry has no such subsidy. */
    readonly medicalSubsidyMonths: { readonly [level: number]: number }
    readonly employmentSubsidyMonths: { readonly [level: number]: number }
    readonly basis: "regionalAverageMonthlyWage"
    readonly source: string
    readonly documentNumber: string
    /** The publisher's site; the document is found there by its title. */
    readonly sourceUrl: string
    readonly checkedOn: string
  }
  readonly livingStandards: {
    readonly year: number
    readonly disposableIncomeCents: ResidentsFigure
    readonly consumptionCents: ResidentsFigure
    readonly source: string
    /** The publisher's site; the bulletin is found there by its title. */
    readonly sourceUrl: string
    readonly checkedOn: string
  }
  /** The month of the wage figures, such as "2026-08". */
  readonly dataVersion: string
  readonly source: string
}

/** In Beijing both subsidies pay the same number of months. */
const BEIJING_SUBSIDY_MONTHS = { 5: 18, 6: 15, 7: 12, 8: 9, 9: 6, 10: 3 }

const BEIJING: RegionParams = {
  id: "beijing",
  label: "北京市",
  shortLabel: "北京",
  minMonthlyWageCents: 254_000,
  avgMonthlyWageCents: 1_211_600,
  severanceCapYears: 12,
  payDaysPerMonth: 21.75,
  workInjury: {
    medicalSubsidyMonths: BEIJING_SUBSIDY_MONTHS,
    employmentSubsidyMonths: BEIJING_SUBSIDY_MONTHS,
    basis: "regionalAverageMonthlyWage",
    source: "《关于北京市工伤保险基金支出项目标准及相关问题的通知》京人社工发〔2011〕384 号第五条、第七条",
    documentNumber: "京人社工发〔2011〕384 号",
    sourceUrl: "https://rsj.beijing.gov.cn/",
    checkedOn: "2026-08-31"
  },
  livingStandards: {
    year: 2025,
    disposableIncomeCents: { overall: 8_909_000, urban: 9_629_200, rural: 4_201_200 },
    consumptionCents: { overall: 5_066_700, urban: 5_412_200, rural: 2_808_100 },
    source: "《北京市2025年国民经济和社会发展统计公报》",
    sourceUrl: "https://tjj.beijing.gov.cn/",
    checkedOn: "2026-08-31"
  },
  dataVersion: "2026-08",
  source: "北京人社局历年全口径平均工资页、2025-07 最低工资调整通告"
}

/** The figures by region key. For a region without an entry, the user types them. */
export const REGION_PARAMS: { readonly [region: string]: RegionParams } = { beijing: BEIJING }

export const DEFAULT_REGION_PARAMS = BEIJING

/** Whether a region's wage figures are still the latest. New ones are published every summer. */
export const areLatestWages = ({ dataVersion }: RegionParams): boolean =>
  localDateKey(new Date()) < plusMonths(`${dataVersion}-01`, 12)
