import { Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { AppText } from "../../theme/text/AppText"
import { useTouchTargetHitSlop } from "../../theme/touchTarget"

function Step({
  icon,
  label,
  onPress
}: {
  readonly icon: "chevron.left" | "chevron.right"
  readonly label: string
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      onPress={onPress}
      className="h-11 w-9 items-center justify-center active:opacity-50"
    >
      <SymbolView name={icon} size={15} tintColorClassName="accent-icon-muted" />
    </Pressable>
  )
}

/** A summary of the chosen day, with buttons for other weeks or months. */
export function WorkbenchSubRow({
  onBackToToday,
  onStep,
  steps,
  text
}: {
  readonly text: string
  /** Null if the chosen day is today. */
  readonly onBackToToday: (() => void) | null
  readonly steps: "周" | "月"
  readonly onStep: (by: 1 | -1) => void
}) {
  const touchTarget = useTouchTargetHitSlop()
  return (
    <View className="flex-row items-center">
      <AppText numberOfLines={2} className="min-w-0 flex-1 text-xs text-foreground-muted">
        {text}
      </AppText>
      {onBackToToday !== null && (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="回今天"
          onPress={onBackToToday}
          {...touchTarget}
          className="ml-2 rounded-full bg-subtle px-3 py-1.5 active:opacity-60"
        >
          <AppText className="font-orvel-medium text-xs">回今天</AppText>
        </Pressable>
      )}
      <Step icon="chevron.left" label={steps === "周" ? "上一周" : "上个月"} onPress={() => onStep(-1)} />
      <Step icon="chevron.right" label={steps === "周" ? "下一周" : "下个月"} onPress={() => onStep(1)} />
    </View>
  )
}
