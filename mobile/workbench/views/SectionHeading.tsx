import { Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { AppText } from "../../theme/text/AppText"
import { useTouchTargetHitSlop } from "../../theme/touchTarget"

function Link({ label, onPress }: { readonly label: string; readonly onPress: () => void }) {
  const touchTarget = useTouchTargetHitSlop()
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      onPress={onPress}
      {...touchTarget}
      className="flex-row items-center gap-0.5 active:opacity-60"
    >
      <AppText className="text-sm text-foreground-muted">{label}</AppText>
      <SymbolView name="chevron.right" size={12} tintColorClassName="accent-chevron" />
    </Pressable>
  )
}

/** Over a list of the workbench: what it is, how much of it there is, and the way to all of it. */
export function SectionHeading({
  action,
  count,
  title
}: {
  readonly title: string
  readonly count: number
  readonly action?: { readonly label: string; readonly onPress: () => void } | undefined
}) {
  return (
    <View className="mb-1 flex-row items-baseline gap-2 px-1">
      <AppText accessibilityRole="header" className="font-orvel-bold text-lg">
        {title}
      </AppText>
      <AppText className="text-base tabular-nums text-foreground-muted">{count}</AppText>
      <View className="flex-1 items-end">{action && <Link {...action} />}</View>
    </View>
  )
}
