import { Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { ModelBrandIcon } from "./ModelBrandIcon"
import { modelTexts } from "./modelPickerCatalog"
import type { ModelOption } from "./modelSelection"

const Badge = ({ label }: { readonly label: string }) => (
  <AppText className="rounded-full bg-subtle px-2 text-2xs text-foreground-muted">{label}</AppText>
)

export interface ModelRowProps {
  readonly option: ModelOption
  readonly selected: boolean
  /** Rows of one card: the first and the last round its corners. */
  readonly isFirst: boolean
  readonly isLast: boolean
  readonly onPress: () => void
}

export function ModelRow({ isFirst, isLast, onPress, option, selected }: ModelRowProps) {
  const { description, label } = modelTexts(option)
  const { isDefault, isLegacy, isUnavailable = false, providerDriver, selection } = option
  const note = isUnavailable ? "当前电脑不可用" : ""
  return (
    <Pressable
      accessibilityRole="radio"
      accessibilityLabel={[label, description, note].filter((text) => text !== "").join("，")}
      accessibilityState={{ checked: selected, disabled: isUnavailable }}
      disabled={isUnavailable}
      onPress={onPress}
      className={joinClasses(
        "min-h-14 flex-row items-center gap-3 border-t border-border-subtle bg-card px-3 py-2.5 active:bg-subtle",
        isFirst && "rounded-t-2xl border-t-0",
        isLast && "rounded-b-2xl",
        isUnavailable && "opacity-50"
      )}
    >
      <ModelBrandIcon model={{ slug: selection.model, label, provider: providerDriver }} size={20} />
      <View className="flex-1">
        <View className="flex-row items-center gap-2">
          <AppText numberOfLines={1} className="shrink">
            {label}
          </AppText>
          {isDefault && <Badge label="默认" />}
          {isLegacy && <Badge label="旧版" />}
        </View>
        {description !== "" && <AppText className="text-xs text-foreground-muted">{description}</AppText>}
        {note !== "" && <AppText className="text-xs text-foreground-muted">{note}</AppText>}
      </View>
      {selected && <SymbolView name="checkmark" size={16} tintColorClassName="accent-icon" />}
    </Pressable>
  )
}
