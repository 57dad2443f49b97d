import { View } from "react-native"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"
import { ROW_LINE, Rows } from "../../../theme/views/rows/RowGroup"
import { RISK_SCORE_NOTE, type RiskLevel } from "../../blocks/kinds/risks"
import type { CardProps } from "../cardProps"
import { RichCard, RichInlineText } from "../RichCard"
import { type RichTone, TONE_TEXT_CLASS } from "../tones"
import { ItemTexts } from "./ItemTexts"

const LEVEL_TONES: Readonly<Record<RiskLevel, RichTone>> = { high: "red", medium: "amber", low: "green" }

const scoreTone = (score: number): RichTone => {
  if (score >= 80) return "green"
  return score >= 60 ? "amber" : "red"
}

function Score({ score, verdict }: { readonly score: number; readonly verdict: string }) {
  return (
    <View className="flex-row flex-wrap items-center gap-x-4 gap-y-2 border-b border-border-subtle py-2.5">
      <View className="max-w-[45%]">
        <AppText className="text-xs text-foreground-muted">风险清单分</AppText>
        <AppText
          style={{ fontVariant: ["tabular-nums"] }}
          className={joinClasses("font-orvel-bold text-2xl", TONE_TEXT_CLASS[scoreTone(score)])}
        >
          {score}
          <AppText className="text-sm text-foreground-muted">/100</AppText>
        </AppText>
        <AppText className="text-2xs text-foreground-muted">{RISK_SCORE_NOTE}</AppText>
      </View>
      <RichInlineText text={verdict} className="min-w-0 flex-1 text-base text-foreground-secondary" />
    </View>
  )
}

export function RisksBlockCard({ block: { items, score, verdict } }: CardProps<"risks">) {
  return (
    <RichCard className="py-1.5">
      {verdict !== null && <Score score={score} verdict={verdict} />}
      <Rows>
        {items.map(({ detail, level, levelName, title }, index) => (
          <View key={index} className={`flex-row gap-3 py-2.5 ${ROW_LINE}`}>
            <View className="self-start rounded-md bg-subtle px-1.5 py-0.5">
              <AppText
                className={joinClasses("font-orvel-bold text-xs", TONE_TEXT_CLASS[LEVEL_TONES[level]])}
              >
                {levelName}
              </AppText>
            </View>
            <View className="min-w-0 flex-1">
              <ItemTexts title={title} detail={detail} />
            </View>
          </View>
        ))}
      </Rows>
    </RichCard>
  )
}
