import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"

export const STEWARD_SHOWCASE_CATEGORIES = [
  { key: "all", label: "全部" },
  { key: "core", label: "高频确认" },
  { key: "files", label: "档案材料" },
  { key: "finance", label: "账务回款" },
  { key: "ask", label: "问答简报" },
  { key: "special", label: "红线与结果" }
] as const

type ShowcaseCategory = Exclude<(typeof STEWARD_SHOWCASE_CATEGORIES)[number]["key"], "all">

/** What a lawyer might ask, and one thing that the steward answers with. */
export interface StewardShowcaseEntry {
  readonly id: string
  readonly category: ShowcaseCategory
  readonly kindLabel: string
  readonly kindKey: string
  readonly userPrompt: string
  readonly card?: VeskoraAssistantCard
  readonly assistantLead?: string
  readonly receipt?: {
    readonly title: string
    readonly settledLabel: string
    readonly metaLeft: string
    readonly metaRight: string
    readonly tile: { readonly unit: string; readonly value: string; readonly tone: "blue" }
  }
  readonly thinking?: { readonly seconds: number }
}

/** The day of all samples, so that they always look the same. */
export const SHOWCASE_DAY = "2026-12-09"
export const SHOWCASE_NOW = Date.parse(`${SHOWCASE_DAY}T09:20:00+08:00`)

const SAID_AT = "2026-12-09T09:15:00+08:00"

interface SampleCard extends Partial<Omit<VeskoraAssistantCard, "headline">> {
  readonly headline: string
}

type Asked = Pick<StewardShowcaseEntry, "kindLabel" | "userPrompt"> & {
  /** The sample's own key, where that is not the kind of its card. */
  readonly kindKey?: string
}

/** A sample whose answer is a card of this kind. Kinds that begin with "ask_" are questions, all others ask for approval. */
export const cardSample = (
  category: ShowcaseCategory,
  kind: string,
  { kindKey = kind, ...asked }: Asked,
  { headline, ...fields }: SampleCard
): StewardShowcaseEntry => ({
  ...asked,
  id: `showcase-${kindKey}`,
  category,
  kindKey,
  card: {
    id: `showcase-${kindKey}`,
    version: 1,
    status: "pending",
    class: kind.startsWith("ask_") ? "ask" : "confirm",
    kind,
    headline: [{ text: headline }],
    createdAt: SAID_AT,
    ...fields
  }
})

export const LOAN_CASE = { projectId: "民间借贷-周砚秋", projectTitle: "周砚秋诉贺临川民间借贷" }
export const LABOUR_CASE = { projectId: "劳动争议-林知夏", projectTitle: "林知夏与栎岸餐饮劳动争议" }
export const SALES_CASE = { projectId: "买卖合同-澄屿云仓", projectTitle: "澄屿云仓诉万榆建材买卖合同" }
