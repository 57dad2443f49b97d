import { View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { StepSlider } from "../slider/StepSlider"
import type { StepSliderInput } from "../slider/useStepSlider"
import { RowDivider } from "./MeRows"

export function MeFontSizeRow(slider: StepSliderInput) {
  const { disabled, value } = slider
  return (
    <View className={joinClasses("min-h-[54px] flex-row items-center gap-3 py-1", disabled && "opacity-45")}>
      <RowDivider />
      <View className="w-5 items-center">
        <SymbolView name="textformat.size.larger" size={20} tintColorClassName="accent-icon-muted" />
      </View>
      <AppText numberOfLines={1} className="shrink-0 text-base">
        文字大小
      </AppText>
      <StepSlider
        {...slider}
        label="文字大小"
        valueText={`${value}pt`}
        thumbSize={22}
        className="h-11"
        trackClassName="bg-subtle-strong"
        fillClassName="bg-foreground"
        thumbClassName="border-border bg-switch-active-thumb"
      />
      <AppText className="min-w-9 text-right text-xs text-foreground-muted tabular-nums">{`${value}pt`}</AppText>
    </View>
  )
}
