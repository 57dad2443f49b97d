import { View } from "react-native"
import { TONE_TEXT_CLASS, TONE_TINT_CLASS } from "../../../markdown/cards/tones"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"
import { riskLevel } from "../rules/reviewValues"

export function RiskBadge({ level }: { readonly level: string }) {
  const { label, tone } = riskLevel(level)
  return (
    <View
      accessible
      accessibilityLabel={`${label}风险`}
      className={joinClasses(
        "min-h-6 min-w-6 items-center justify-center rounded-md px-1",
        TONE_TINT_CLASS[tone]
      )}
    >
      <AppText className={joinClasses("font-orvel-bold text-xs", TONE_TEXT_CLASS[tone])}>{label}</AppText>
    </View>
  )
}
