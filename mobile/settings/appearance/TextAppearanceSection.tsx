import { View } from "react-native"
import { resolveMarkdownFontSizes } from "../../theme/appearance/fontScale"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { ROW_LINE, RowGroup } from "../../theme/views/rows/RowGroup"
import { StepSlider } from "../slider/StepSlider"
import { useFontSizeSlider } from "../slider/useFontSizeSlider"
import type { StepSliderInput } from "../slider/useStepSlider"

function TextAppearancePreview({ fontSize }: { readonly fontSize: number }) {
  const { bodyLineHeight, m, s } = resolveMarkdownFontSizes(fontSize)
  return (
    <View className="gap-1.5 p-4">
      <AppText style={{ fontSize: m, lineHeight: bodyLineHeight }}>敏捷的棕色狐狸跃过慵懒的狗。</AppText>
      <AppText className="text-foreground-muted" style={{ fontSize: s, lineHeight: Math.round(s * 1.4) }}>
        消息、标签和标题会随此字号缩放。
      </AppText>
    </View>
  )
}

function FontSizeSliderRow(slider: StepSliderInput) {
  const { disabled, value } = slider
  const valueText = `${value} pt`
  return (
    <View className={joinClasses(ROW_LINE, "gap-1 px-4 pt-4 pb-2", disabled && "opacity-45")}>
      <View className="flex-row items-center gap-4">
        <SymbolView name="textformat.size" size={22} tintColorClassName="accent-icon" />
        <AppText className="min-w-0 flex-1 text-base">文字大小</AppText>
        <AppText className="text-base text-foreground-muted tabular-nums">{valueText}</AppText>
      </View>
      <View className="flex-row items-center gap-3">
        <SymbolView name="textformat.size.smaller" size={15} tintColorClassName="accent-icon-muted" />
        <StepSlider
          {...slider}
          label="文字大小"
          valueText={valueText}
          thumbSize={26}
          className="h-11"
          trackClassName="bg-secondary-border"
          fillClassName="bg-primary"
          thumbClassName="border-border bg-primary-foreground"
        />
        <SymbolView name="textformat.size.larger" size={22} tintColorClassName="accent-icon-muted" />
      </View>
    </View>
  )
}

/** The size of all texts, with a sample of how they will read. */
export function TextAppearanceSection() {
  const slider = useFontSizeSlider()
  return (
    <RowGroup title="文字">
      <TextAppearancePreview fontSize={slider.value} />
      <FontSizeSliderRow {...slider} />
    </RowGroup>
  )
}
