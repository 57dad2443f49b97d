import { View } from "react-native"
import { useAppearancePreferences } from "../../../theme/appearance/appearance"
import { DEFAULT_BASE_FONT_SIZE } from "../../../theme/appearance/fontScale"
import { AppText } from "../../../theme/text/AppText"
import { estimateTextWidth } from "../../blocks/chart/chartLabels"
import { chartValueText } from "../../blocks/chart/chartNumbers"
import type { ChartBlock } from "../../blocks/kinds/chart"
import { Sideways } from "../../text/views/elements"

const LETTER_SIZE = 14
const PADDING = 24
/** Columns are made wider by this factor, as some letters are wider than estimated. */
const RESERVE = 1.12
/** Width of the column with the categories, in letters. Longer names take several lines. */
const CATEGORY_WIDTH = 4

/** The chart's values as a table. No value is ever cut off: it would be another amount. */
export function ChartTable({ block: { categories, series, unit, xLabel } }: { readonly block: ChartBlock }) {
  const letterSize = (LETTER_SIZE * useAppearancePreferences().letterSize) / DEFAULT_BASE_FONT_SIZE
  const column = (share: number, textWidth: number) => ({
    flexGrow: share,
    flexShrink: 1,
    flexBasis: 0,
    minWidth: Math.ceil(textWidth * RESERVE) + PADDING
  })
  const first = column(1.3, CATEGORY_WIDTH * letterSize)
  const columns = series.map((each) =>
    column(
      1,
      Math.max(
        ...categories.map((_, index) => estimateTextWidth(chartValueText(each, index, unit), letterSize))
      )
    )
  )
  const minWidth = [first, ...columns].reduce((sum, each) => sum + each.minWidth, 2)
  return (
    <Sideways>
      <View className="grow overflow-hidden rounded-xl border border-border" style={{ minWidth }}>
        <View className="flex-row bg-subtle">
          <AppText numberOfLines={1} style={first} className="px-3 py-2 font-orvel-medium text-sm">
            {xLabel ?? "类别"}
          </AppText>
          {series.map(({ name }, index) => (
            <AppText
              key={index}
              numberOfLines={1}
              style={columns[index]}
              className="px-3 py-2 text-right font-orvel-medium text-sm"
            >
              {name}
            </AppText>
          ))}
        </View>
        {categories.map((category, index) => (
          <View key={index} className="flex-row border-t border-border-subtle">
            <AppText style={first} className="px-3 py-2 text-sm">
              {category}
            </AppText>
            {series.map((each, place) => (
              <AppText
                key={place}
                style={[columns[place], { fontVariant: ["tabular-nums"] }]}
                className="px-3 py-2 text-right text-sm"
              >
                {chartValueText(each, index, unit)}
              </AppText>
            ))}
          </View>
        ))}
      </View>
    </Sideways>
  )
}
