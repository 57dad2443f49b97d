import type { VeskoraReviewFinding } from "@quarnix/contracts/product/reviewMethods"
import { useState } from "react"
import { Pressable, View } from "react-native"
import { useIsUnderWay } from "../../../connection/underWay"
import { TONE_TEXT_CLASS } from "../../../markdown/cards/tones"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"
import { Button } from "../../../theme/views/Button"
import { Card } from "../../../theme/views/Card"
import { findingLocation } from "../rules/reviewTexts"
import { normalizeDecision } from "../rules/reviewValues"
import { decisionName } from "../service/useContractReviewRun"
import { RiskBadge } from "./RiskBadge"

type Decide = (decision: "adopted" | "rejected") => void

interface FindingCardProps {
  readonly finding: VeskoraReviewFinding
  /** Opens the risk in full. Missing while the contract is still being reviewed. */
  readonly onPress?: () => void
  readonly onDecide?: Decide
}

function Decision({
  finding,
  onDecide
}: {
  readonly finding: VeskoraReviewFinding
  readonly onDecide: Decide
}) {
  const { findingId } = finding
  const isBusy = useIsUnderWay(decisionName(findingId))
  const [isChoosingAgain, setIsChoosingAgain] = useState(false)
  const decision = normalizeDecision(finding.decision)
  if (decision !== "pending" && !isChoosingAgain) {
    const isAdopted = decision === "adopted"
    return (
      <Pressable
        accessibilityRole="button"
        accessibilityHint="点一下可以重新选择"
        onPress={() => setIsChoosingAgain(true)}
        className="min-h-11 justify-center self-start rounded-full bg-subtle px-4 active:opacity-60"
      >
        <AppText
          className={joinClasses(
            "font-orvel-medium text-sm",
            isAdopted ? TONE_TEXT_CLASS.green : "text-foreground-muted"
          )}
        >
          {isAdopted ? "✓ 已采纳" : "已驳回"}
        </AppText>
      </Pressable>
    )
  }
  const decide: Decide = (next) => {
    setIsChoosingAgain(false)
    onDecide(next)
  }
  return (
    <View className="flex-row gap-2.5">
      <Button
        label="采纳"
        spoken={`采纳：${finding.title}`}
        look="quiet"
        disabled={isBusy}
        className="flex-1"
        onPress={() => decide("adopted")}
      />
      <Button
        label="驳回"
        spoken={`驳回：${finding.title}`}
        look="quiet"
        disabled={isBusy}
        className="flex-1"
        onPress={() => decide("rejected")}
      />
    </View>
  )
}

/** One risk in a few lines, with what the lawyer makes of it. */
export function FindingCard({ finding, onDecide, onPress }: FindingCardProps) {
  const { explain, riskLevel, title } = finding
  const location = findingLocation(finding)
  return (
    <Card className="gap-3 p-4">
      <Pressable
        accessibilityRole={onPress ? "button" : "none"}
        disabled={onPress === undefined}
        onPress={onPress}
        className="flex-row items-start gap-3 active:opacity-60"
      >
        <RiskBadge level={riskLevel} />
        <View className="min-w-0 flex-1 gap-1">
          <AppText numberOfLines={2} className="font-orvel-bold text-base">
            {title}
          </AppText>
          {explain !== "" && (
            <AppText numberOfLines={2} className="text-sm text-foreground-secondary">
              {explain}
            </AppText>
          )}
          {location !== null && <AppText className="text-xs text-foreground-muted">{location}</AppText>}
        </View>
        {onPress && (
          <View className="h-6 justify-center">
            <SymbolView name="chevron.right" size={14} tintColorClassName="accent-icon-subtle" />
          </View>
        )}
      </Pressable>
      {onDecide && <Decision finding={finding} onDecide={onDecide} />}
    </Card>
  )
}
