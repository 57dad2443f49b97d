import type { VeskoraReviewDetail } from "@quarnix/contracts/product/reviewMethods"
import { View } from "react-native"
import { TONE_TEXT_CLASS } from "../../../markdown/cards/tones"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"
import { Card } from "../../../theme/views/Card"
import { LeftOutNote } from "../../../theme/views/LeftOutNote"
import { SectionLabel } from "../../../theme/views/SectionLabel"
import { normalizeDecision, scoreBand } from "../rules/reviewValues"
import { FindingCard } from "./FindingCard"

function Score({ score }: { readonly score: number }) {
  const { label, tone } = scoreBand(score)
  return (
    <View className="items-center">
      <AppText className={joinClasses("font-orvel-bold text-3xl", TONE_TEXT_CLASS[tone])}>{score}</AppText>
      <AppText className={joinClasses("text-xs", TONE_TEXT_CLASS[tone])}>{label}</AppText>
    </View>
  )
}

interface CompletedViewProps {
  readonly detail: VeskoraReviewDetail
  readonly onOpen: (findingId: string) => void
  readonly onDecide: (findingId: string, decision: "adopted" | "rejected") => void
}

/** All risks of the contract, for the lawyer to decide on. */
export function CompletedView({ detail, onDecide, onOpen }: CompletedViewProps) {
  const { failedCount, findings, leftOut, riskCounts, score } = detail
  const { high, low, medium } = riskCounts
  const decided = findings.filter(({ decision }) => normalizeDecision(decision) !== "pending").length
  return (
    <View className="gap-5">
      <Card className="flex-row items-center gap-5 p-5">
        {score !== null && <Score score={score} />}
        <View className="min-w-0 flex-1 gap-1">
          <AppText className="text-base">
            <AppText className="font-orvel-bold text-base">{`${high + medium + low} 处风险`}</AppText>
            {`：高 ${high} · 中 ${medium} · 低 ${low}`}
          </AppText>
          <AppText className="text-sm text-foreground-muted">{`已处理 ${decided} / ${findings.length}`}</AppText>
          {/* These do not count in the score, so they stand beside it, and not behind the last risk. */}
          {failedCount > 0 && (
            <AppText className="text-sm text-warning-foreground">
              {`${failedCount} 项没审成，可在电脑上重试`}
            </AppText>
          )}
        </View>
      </Card>
      <View className="gap-2.5">
        <SectionLabel title="风险点" note="不处理也能出意见书" />
        {findings.map((finding) => (
          <FindingCard
            key={finding.findingId}
            finding={finding}
            onPress={() => onOpen(finding.findingId)}
            onDecide={(decision) => onDecide(finding.findingId, decision)}
          />
        ))}
        {findings.length === 0 && leftOut === undefined && (
          <AppText className="px-2 text-sm text-foreground-muted">
            {failedCount > 0 ? "审完的部分没有发现风险点" : "没有发现需要处理的风险点"}
          </AppText>
        )}
        <LeftOutNote count={leftOut} />
      </View>
    </View>
  )
}
