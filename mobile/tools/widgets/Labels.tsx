import { BEING_CONNECTED } from "@quarnix/client-runtime/connection/presentation"
import { View } from "react-native"
import { type RichTone, TONE_TEXT_CLASS, TONE_TINT_CLASS } from "../../markdown/cards/tones"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { AfterAMoment } from "../../theme/views/AfterAMoment"

/** Why a tool cannot be used now. That a computer is being connected is said only where it takes longer. */
export function Obstacle({ text }: { readonly text: string }) {
  const line = <AppText className="px-2 text-sm text-foreground-muted">{text}</AppText>
  return text === BEING_CONNECTED ? <AfterAMoment>{line}</AfterAMoment> : line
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
