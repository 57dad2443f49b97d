import type { VeskoraReviewDetail } from "@quarnix/contracts/product/reviewMethods"
import * as Schema from "effect/Schema"
import type { ReactNode } from "react"
import { View } from "react-native"
import { AppText } from "../../../theme/text/AppText"
import { Card } from "../../../theme/views/Card"
import { SectionLabel } from "../../../theme/views/SectionLabel"
import { SegmentedChoice } from "../../../theme/views/SegmentedChoice"
import { FileCard } from "../../widgets/FileCard"
import { StatusChip } from "../../widgets/Labels"
import { suggestedStanceHint } from "../rules/reviewTexts"
import { SCALE_OPTIONS, STANCE_OPTIONS } from "../rules/reviewValues"

const ReviewPlan = Schema.Struct({
  stance: Schema.Literals(STANCE_OPTIONS.map(({ value }) => value)),
  scale: Schema.Literals(SCALE_OPTIONS.map(({ value }) => value))
})
type ReviewPlan = typeof ReviewPlan.Type

export const isReviewPlan = Schema.is(ReviewPlan)

/** The choices that the computer proposes for its review. */
export const firstPlan = ({ analysis }: VeskoraReviewDetail): ReviewPlan => ({
  stance: (analysis && suggestedStanceHint(analysis)?.stance) ?? "neutral",
  scale: "standard"
})

interface PartProps {
  readonly title: string
  readonly children: ReactNode
}

function Part({ children, title }: PartProps) {
  return (
    <View className="gap-2">
      <SectionLabel title={title} />
      {children}
    </View>
  )
}

function Fact({ children, title }: PartProps) {
  return (
    <View className="gap-1.5">
      <AppText className="text-sm text-foreground-muted">{title}</AppText>
      {children}
    </View>
  )
}

function Reading({
  contractTypeLabel,
  missingClauses,
  otherWarnings,
  summary
}: NonNullable<VeskoraReviewDetail["analysis"]>) {
  return (
    <Part title="电脑读完了">
      <Card className="gap-4 p-4">
        <Fact title="合同类型">
          <AppText className="font-orvel-medium text-base">{contractTypeLabel}</AppText>
        </Fact>
        {summary !== "" && (
          <Fact title="交易结构">
            <AppText className="text-base">{summary}</AppText>
          </Fact>
        )}
        {missingClauses.length > 0 && (
          <Fact title="缺的条款">
            <View className="flex-row flex-wrap gap-2">
              {missingClauses.map((clause) => (
                <StatusChip key={clause} label={clause} tone="amber" />
              ))}
            </View>
          </Fact>
        )}
        {otherWarnings.length > 0 && (
          <Fact title="另外提醒">
            {otherWarnings.map((warning) => (
              <AppText key={warning} className="text-base">
                {warning}
              </AppText>
            ))}
          </Fact>
        )}
      </Card>
    </Part>
  )
}

interface ConfirmViewProps {
  readonly detail: VeskoraReviewDetail
  readonly plan: ReviewPlan
  readonly onChange: (plan: ReviewPlan) => void
}

/** What the computer has read in the contract, and the choices for its review. */
export function ConfirmView({ detail, onChange, plan }: ConfirmViewProps) {
  const { analysis, checklistLabel, projectTitle, sourceName } = detail
  const hint = analysis && suggestedStanceHint(analysis)
  return (
    <View className="gap-5">
      <FileCard name={sourceName} subtitle={projectTitle} />
      {analysis && <Reading {...analysis} />}
      <Part title="站哪一方">
        <SegmentedChoice
          name="站哪一方"
          options={STANCE_OPTIONS}
          value={plan.stance}
          onChange={(stance) => onChange({ ...plan, stance })}
        />
        {hint && (
          <AppText className="px-2 text-sm text-foreground-muted">
            <AppText className="font-orvel-bold text-sm">{hint.label}</AppText>
            {hint.reason && `：${hint.reason}`}
          </AppText>
        )}
      </Part>
      <Part title="审多严">
        <SegmentedChoice
          name="审多严"
          options={SCALE_OPTIONS}
          value={plan.scale}
          onChange={(scale) => onChange({ ...plan, scale })}
        />
      </Part>
      {checklistLabel !== null && (
        <Part title="审查清单">
          <Card className="gap-0.5 p-4">
            <AppText className="font-orvel-medium text-base">{checklistLabel}</AppText>
            <AppText className="text-sm text-foreground-muted">按合同类型自动选好</AppText>
          </Card>
        </Part>
      )}
    </View>
  )
}
