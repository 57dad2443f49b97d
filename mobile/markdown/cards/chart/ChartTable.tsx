import { View } from "react-native"
import { AppText } from "../../../theme/text/AppText"
import { chartValueText } from "../../blocks/chart/chartNumbers"
import type { ChartBlock } from "../../blocks/kinds/chart"

/** The same numbers for those who want to read them. */
export function ChartTable({ block: { categories, series, unit, xLabel } }: { readonly block: ChartBlock }) {
  return (
    <View className="overflow-hidden rounded-xl border border-border">
      <View className="flex-row bg-subtle">
        <AppText numberOfLines={1} className="flex-[1.3] px-3 py-2 font-orvel-medium text-sm">
          {xLabel ?? "类别"}
        </AppText>
        {series.map(({ name }, index) => (
          <AppText
            key={index}
            numberOfLines={1}
            className="flex-1 px-3 py-2 text-right font-orvel-medium text-sm"
          >
            {name}
          </AppText>
        ))}
      </View>
      {categories.map((category, index) => (
        <View key={index} className="flex-row border-t border-border-subtle">
          <AppText className="flex-[1.3] px-3 py-2 text-sm">{category}</AppText>
          {series.map(({ values }, place) => (
            <AppText
              key={place}
              style={{ fontVariant: ["tabular-nums"] }}
              className="flex-1 px-3 py-2 text-right text-sm"
            >
              {chartValueText(values[index], unit)}
            </AppText>
          ))}
        </View>
      ))}
    </View>
  )
}
