import { View } from "react-native"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"
import { useNow } from "../../../theme/time/useNow"
import type { BlockMark } from "../../blocks/blockMarks"
import { blockMarkTone, type BlockMarkTone, formatMarkTime } from "../../blocks/markDisplay"
import { TONE_TEXT_CLASS, TONE_TINT_CLASS } from "../tones"

const CLASSES: Readonly<Record<BlockMarkTone, { readonly chip: string; readonly text: string }>> = {
  success: { chip: TONE_TINT_CLASS.green, text: TONE_TEXT_CLASS.green },
  warning: { chip: TONE_TINT_CLASS.amber, text: TONE_TEXT_CLASS.amber },
  danger: { chip: TONE_TINT_CLASS.red, text: TONE_TEXT_CLASS.red },
  neutral: { chip: "bg-subtle", text: "text-foreground-muted" }
}

/** The result of an action, and its time. */
export function BlockMarkChip({
  mark,
  className
}: {
  readonly mark: BlockMark
  readonly className?: string | undefined
}) {
  const now = useNow()
  const tone = blockMarkTone(mark)
  const text = [mark.label, formatMarkTime(mark.at, new Date(now))].filter((part) => part !== "").join(" · ")
  return (
    <View
      accessible
      accessibilityRole="text"
      accessibilityLabel={text}
      className={joinClasses("max-w-full shrink rounded-full px-2.5 py-1", CLASSES[tone].chip, className)}
    >
      <AppText numberOfLines={1} className={joinClasses("font-orvel-medium text-xs", CLASSES[tone].text)}>
        {tone === "success" ? `✓ ${text}` : text}
      </AppText>
    </View>
  )
}
