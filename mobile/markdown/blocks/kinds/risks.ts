import { type BlockRules, bold, escapeInline, fromJson, optional } from "../blockRules"
import { complete, items, oneOf, text } from "../fields"

export type RiskLevel = "high" | "medium" | "low"

export interface RisksBlock {
  readonly kind: "risks"
  readonly verdict: string | null
  readonly items: ReadonlyArray<{
    readonly title: string
    readonly level: RiskLevel
    readonly detail: string | null
  }>
  /** 0 to 100; the higher, the safer. */
  readonly score: number
}

export const RISK_LEVEL_LABELS: Readonly<Record<RiskLevel, string>> = { high: "高", medium: "中", low: "低" }

/** Stands by every score: nobody should take it for a judgement of the case. */
export const RISK_SCORE_NOTE = "按风险条数折算，不代表整体评价"

const WEIGHTS: Readonly<Record<RiskLevel, number>> = { high: 15, medium: 7, low: 2 }

/** For an agent that names risks and gives no score. */
const fallbackRiskScore = (levels: ReadonlyArray<RiskLevel>): number =>
  Math.max(
    levels.reduce((score, level) => score - WEIGHTS[level], 100),
    5
  )

export const risks: BlockRules<RisksBlock> = {
  parse: fromJson((body) => {
    const found = items(body.items, ({ detail, level, title }) =>
      complete(
        { title: text(title), level: oneOf<RiskLevel>(["high", "medium", "low"], level) },
        { detail: text(detail) }
      )
    )
    const { score } = body
    return (
      found && {
        kind: "risks",
        verdict: text(body.verdict),
        items: found,
        score:
          typeof score === "number"
            ? Math.round(Math.min(Math.max(score, 0), 100))
            : fallbackRiskScore(found.map(({ level }) => level))
      }
    )
  }),
  flatText: ({ items: found, score, verdict }) =>
    [
      verdict === null
        ? "**风险清单**"
        : `**风险清单分 ${score}/100**（${RISK_SCORE_NOTE}）\u3000${escapeInline(verdict)}`,
      ...found.map(
        ({ detail, level, title }) =>
          `- 【${RISK_LEVEL_LABELS[level]}】${bold(title)}${optional("：", detail)}`
      )
    ].join("\n")
}
