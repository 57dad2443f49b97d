import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import { useAppearancePreferences } from "../theme/appearance/appearance"
import { SymbolView } from "../theme/icons/SymbolView"
import { joinClasses } from "../theme/joinClasses"
import { AppText, RowText } from "../theme/text/AppText"
import { ROW } from "../theme/views/rows/rowParts"
import { type BrandedModel, ModelBrandIcon } from "./ModelBrandIcon"

export interface ModelChoiceRowProps {
  readonly model: BrandedModel
  readonly notes: ReadonlyArray<string>
  readonly badges?: ReactNode
  readonly selected: boolean
  readonly disabled?: boolean
  readonly onPress: () => void
}

/** One model to choose, in a group of them. */
export function ModelChoiceRow(props: ModelChoiceRowProps) {
  const { badges, disabled = false, model, notes, onPress, selected } = props
  const isMarked = useAppearancePreferences().materialYouStyleLayoutActive && selected
  return (
    <Pressable
      accessibilityRole="radio"
      accessibilityLabel={[model.label, ...notes].join("，")}
      aria-checked={selected}
      disabled={disabled}
      onPress={onPress}
      className={joinClasses(
        ROW,
        "active:bg-subtle",
        isMarked && "bg-thread-selected",
        disabled && "opacity-50"
      )}
    >
      <ModelBrandIcon model={model} size={20} />
      <View className="flex-1">
        <View className="flex-row items-center gap-2">
          <RowText className="shrink text-base">{model.label}</RowText>
          {badges}
        </View>
        {notes.map((note) => (
          <AppText key={note} className="text-xs text-foreground-muted">
            {note}
          </AppText>
        ))}
      </View>
      {selected && <SymbolView name="checkmark" size={16} tintColorClassName="accent-icon" />}
    </Pressable>
  )
}
