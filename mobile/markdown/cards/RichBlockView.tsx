import { type ComponentType, memo } from "react"
import { AppText } from "../../theme/text/AppText"
import type { RichBlockKind } from "../blocks/blockKinds"
import type { RichBlock } from "../blocks/richBlock"
import { BlockBoundary } from "./BlockBoundary"
import type { CardProps } from "./cardProps"
import { ChartBlockCard } from "./chart/ChartBlockCard"
import { ChoiceBlockCard } from "./choice/ChoiceBlockCard"
import type { RichBlockContext } from "./host/richBlockHost"
import { CalcBlockCard } from "./lists/CalcBlockCard"
import { ChecklistBlockCard } from "./lists/ChecklistBlockCard"
import { CitationBlockCard } from "./lists/CitationBlockCard"
import { EvidenceBlockCard } from "./lists/EvidenceBlockCard"
import { MatrixBlockCard } from "./lists/MatrixBlockCard"
import { RisksBlockCard } from "./lists/RisksBlockCard"
import { StepsBlockCard } from "./lists/StepsBlockCard"
import { SummaryBlockCard } from "./lists/SummaryBlockCard"
import { TimelineBlockCard } from "./lists/TimelineBlockCard"
import { SvgBlockCard } from "./svg/SvgBlockCard"

const CARDS: { readonly [Kind in RichBlockKind]: ComponentType<CardProps<Kind>> } = {
  summary: SummaryBlockCard,
  timeline: TimelineBlockCard,
  matrix: MatrixBlockCard,
  calc: CalcBlockCard,
  risks: RisksBlockCard,
  checklist: ChecklistBlockCard,
  citation: CitationBlockCard,
  evidence: EvidenceBlockCard,
  steps: StepsBlockCard,
  chart: ChartBlockCard,
  svg: SvgBlockCard,
  choice: ChoiceBlockCard
}

export interface RichBlockViewProps extends RichBlockContext {
  readonly block: RichBlock
}

/** The card of a block. It is drawn once, however often the reply around it grows. */
export const RichBlockView = memo(function RichBlockView({ block, ...context }: RichBlockViewProps) {
  const BlockCard = CARDS[block.kind] as ComponentType<{
    readonly block: RichBlock
    readonly context: RichBlockContext
  }>
  return (
    <BlockBoundary kind={block.kind}>
      <BlockCard block={block} context={context} />
      {block.unseen && (
        <AppText className="mb-1.5 px-4 text-sm text-foreground-muted">{block.unseen}</AppText>
      )}
    </BlockBoundary>
  )
})
