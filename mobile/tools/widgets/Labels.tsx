import { View } from "react-native"
import { type RichTone, TONE_TEXT_CLASS, TONE_TINT_CLASS } from "../../markdown/cards/tones"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"

export function SectionLabel({ right, title }: { readonly title: string; readonly right?: string }) {
  return (
    <View className="flex-row items-baseline justify-between gap-3 px-2">
      <AppText accessibilityRole="header" className="font-orvel-medium text-sm text-foreground-muted">
        {title}
      </AppText>
      {right !== undefined && <AppText className="text-xs text-foreground-muted">{right}</AppText>}
    </View>
  )
}

interface StatusChipProps {
  readonly label: string
  readonly tone?: RichTone
}

export function StatusChip({ label, tone = "blue" }: StatusChipProps) {
  return (
    <View className={joinClasses("self-start rounded-full px-2.5 py-1", TONE_TINT_CLASS[tone])}>
      <AppText className={joinClasses("font-orvel-medium text-xs", TONE_TEXT_CLASS[tone])}>{label}</AppText>
    </View>
  )
}
