import type { ReactNode } from "react"
import { View } from "react-native"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { AppText } from "../../theme/text/AppText"
import { RowButton } from "../me/MeRows"

/** The least width of a name, in letters. If the button leaves less room than that, it moves below the name. */
const NAME_WIDTH = 6

/** Something that fills the phone, and the button that clears it. */
export function StorageItemRow({
  actionLabel,
  description,
  disabled,
  icon,
  onAction,
  title
}: {
  readonly icon: ReactNode
  readonly title: string
  readonly description: string
  readonly actionLabel: string
  readonly onAction: () => void
  readonly disabled: boolean
}) {
  const { letterSize } = useAppearancePreferences()
  return (
    <View className="min-h-[58px] flex-row items-center gap-3 py-2.5">
      <View className="absolute top-0 right-0 left-[50px] h-px bg-border-subtle" />
      <View className="h-[38px] w-[38px] items-center justify-center rounded-xl bg-subtle">{icon}</View>
      <View className="min-w-0 flex-1 flex-row flex-wrap items-center justify-end gap-x-3 gap-y-2">
        <View className="flex-1 gap-0.5" style={{ minWidth: letterSize * NAME_WIDTH }}>
          <AppText numberOfLines={2} className="text-base">
            {title}
          </AppText>
          <AppText numberOfLines={2} className="text-xs text-foreground-muted">
            {description}
          </AppText>
        </View>
        <RowButton
          label={actionLabel}
          accessibilityLabel={`${title}，${actionLabel}`}
          disabled={disabled}
          onPress={onAction}
        />
      </View>
    </View>
  )
}
