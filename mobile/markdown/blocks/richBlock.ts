import type { RichBlockKind } from "./blockKinds"
import type { BlockRules, Listing } from "./blockRules"
import { calc, type CalcBlock } from "./kinds/calc"
import { chart, type ChartBlock } from "./kinds/chart"
import { checklist, type ChecklistBlock } from "./kinds/checklist"
import { choice, type ChoiceBlock } from "./kinds/choice"
import { citation, type CitationBlock } from "./kinds/citation"
import { evidence, type EvidenceBlock } from "./kinds/evidence"
import { matrix, type MatrixBlock } from "./kinds/matrix"
import { risks, type RisksBlock } from "./kinds/risks"
import { steps, type StepsBlock } from "./kinds/steps"
import { summary, type SummaryBlock } from "./kinds/summary"
import { svg, type SvgBlock } from "./kinds/svg"
import { timeline, type TimelineBlock } from "./kinds/timeline"
import { RICH_BLOCK_MAX_SOURCE } from "./limits"

export type RichBlock = Listing &
  (
    | SummaryBlock
    | TimelineBlock
    | MatrixBlock
    | CalcBlock
    | RisksBlock
    | ChecklistBlock
    | CitationBlock
    | EvidenceBlock
    | StepsBlock
    | ChartBlock
    | SvgBlock
    | ChoiceBlock
  )

export type RichBlockOf<Kind extends RichBlockKind> = Extract<RichBlock, { readonly kind: Kind }>

/** How each kind is read. Its card is listed in mobile/markdown/cards/RichBlockView.tsx, so that rules load no views. */
const RULES: { readonly [Kind in RichBlockKind]: BlockRules<RichBlockOf<Kind>> } = {
  summary,
  timeline,
  matrix,
  calc,
  risks,
  checklist,
  citation,
  evidence,
  steps,
  chart,
  svg,
  choice
}

export const parseCanonicalRichBlock = (kind: RichBlockKind, source: string): RichBlock | null =>
  source.length > RICH_BLOCK_MAX_SOURCE ? null : RULES[kind].parse(source)

export const flattenRichBlock = (block: RichBlock): string => {
  const text = (RULES[block.kind] as BlockRules<RichBlock>).flatText(block)
  return block.unseen ? `${text}\n\n（${block.unseen}）` : text
}

const REMEMBERED = 128

/** Parsed blocks, the most recently used last. */
const remembered = new Map<string, RichBlock | null>()

/** While a reply grows, all of it is read again and again: a body that has not changed stays the same object. */
export const parseCanonicalRichBlockCached = (kind: RichBlockKind, source: string): RichBlock | null => {
  const key = `${kind}\0${source}`
  const known = remembered.get(key)
  const block = known === undefined ? parseCanonicalRichBlock(kind, source) : known
  remembered.delete(key)
  remembered.set(key, block)
  if (remembered.size > REMEMBERED) remembered.delete(remembered.keys().next().value!)
  return block
}
