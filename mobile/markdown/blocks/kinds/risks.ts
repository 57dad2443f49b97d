import { type BlockRules, bold, escapeInline, fromJson, optional } from "../blockRules"
import { complete, items, number, text } from "../fields"

export type RiskLevel = "high" | "medium" | "low"

export interface RisksBlock {
  readonly kind: "risks"
  readonly verdict: string | null
  readonly items: ReadonlyArray<{
    readonly title: string
    readonly level: RiskLevel
    /** "高", "中" or "低", or the agent's own word for a level that the app doesn't know. */
    readonly levelName: string
    readonly detail: string | null
  }>
  /** 0 to 100; the higher, the safer. */
  readonly score: number
}

const LEVEL_NAMES: Readonly<Record<RiskLevel, string>> = { high: "高", medium: "中", low: "低" }

/** The words that agents use for each level. */
const LEVEL_WORDS: ReadonlyArray<readonly [RiskLevel, RegExp]> = [
  ["high", /high|critical|severe|高|严重|重大/i],
  ["medium", /medium|moderate|中/i],
  ["low", /low|minor|低|轻/i]
]

const LONGEST_LEVEL = 8

/** A level that we don't know hides no risk: the agent's own word for it is shown. */
const levelOf = (value: unknown): { readonly level: RiskLevel; readonly levelName: string } => {
  const word = text(value, LONGEST_LEVEL) ?? "未分级"
  const level = LEVEL_WORDS.find(([, words]) => words.test(word))?.[0]
  return { level: level ?? "medium", levelName: level === undefined ? word : LEVEL_NAMES[level] }
}

/** Stands by every score: nobody should take it for a judgement of the case. */
export const RISK_SCORE_NOTE = "按风险条数折算，不代表整体评价"

const WEIGHTS: Readonly<Record<RiskLevel, number>> = { high: 15, medium: 7, low: 2 }

/** Computes the score of a block in which the agent gives none. */
const fallbackRiskScore = (levels: ReadonlyArray<RiskLevel>): number =>
  Math.max(
    levels.reduce((score, level) => score - WEIGHTS[level], 100),
    5
  )

export const risks: BlockRules<RisksBlock> = {
  parse: fromJson((body) => {
    const found = items(body.items, ["title"], ({ detail, level, title }) =>
      complete({ title: text(title) }, { ...levelOf(level), detail: text(detail) })
    )
    const score = number(body.score)
    return (
      found && {
        kind: "risks",
        verdict: text(body.verdict),
        items: found,
        score:
          score === null
            ? fallbackRiskScore(found.map(({ level }) => level))
            : Math.round(Math.min(Math.max(score, 0), 100))
      }
    )
  }),
  flatText: ({ items: found, score, verdict }) =>
    [
      verdict === null
        ? "**风险清单**"
        : `**风险清单分 ${score}/100**（${RISK_SCORE_NOTE}）\u3000${escapeInline(verdict)}`,
      ...found.map(
        ({ detail, levelName, title }) => `- 【${levelName}】${bold(title)}${optional("：", detail)}`
      )
    ].join("\n")
}
