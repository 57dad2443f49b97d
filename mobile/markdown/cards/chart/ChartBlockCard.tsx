import { useState } from "react"
import { View } from "react-native"
import { AppText } from "../../../theme/text/AppText"
import { chartSubtitle } from "../../blocks/chart/chartGeometry"
import { chartValueText } from "../../blocks/chart/chartNumbers"
import type { ChartBlock } from "../../blocks/kinds/chart"
import type { CardProps } from "../cardProps"
import { RichCard, RichCardTitle } from "../RichCard"
import { useRichPalette } from "../useRichPalette"
import { ChartDrawing } from "./ChartDrawing"
import { type ChartMode, ChartModeToggle } from "./ChartModeToggle"
import { ChartTable } from "./ChartTable"

interface ReadoutProps {
  readonly block: ChartBlock
  readonly category: number
}

function Readout({ block: { categories, series, unit }, category }: ReadoutProps) {
  const values = series.map((each) => {
    const value = chartValueText(each, category, unit)
    return series.length === 1 ? value : `${each.name} ${value}`
  })
  return (
    <View accessibilityLiveRegion="polite" className="rounded-xl bg-subtle px-3 py-2">
      <AppText className="text-sm">
        <AppText className="font-orvel-medium">{categories[category]}</AppText>
        {`\u3000${values.join("；")}`}
      </AppText>
    </View>
  )
}

function Legend({ series }: Pick<ChartBlock, "series">) {
  const { series: colours } = useRichPalette()
  return (
    <View className="flex-row flex-wrap gap-x-4 gap-y-1">
      {series.map(({ name }, index) => (
        <View key={index} className="max-w-full flex-row items-center gap-1.5">
          <View
            className="h-2 w-2 rounded-full"
            style={{ backgroundColor: colours[index % colours.length] }}
          />
          <AppText numberOfLines={1} className="shrink text-xs text-foreground-secondary">
            {name}
          </AppText>
        </View>
      ))}
    </View>
  )
}

export function ChartBlockCard({ block }: CardProps<"chart">) {
  const [mode, setMode] = useState<ChartMode>("chart")
  const [selected, setSelected] = useState<number | null>(null)
  const subtitle = chartSubtitle(block)
  return (
    <RichCard className="gap-3">
      <View className="flex-row items-start justify-between gap-3">
        <View className="min-w-0 flex-1 gap-0.5">
          <RichCardTitle>{block.title ?? "图表"}</RichCardTitle>
          {subtitle !== null && <AppText className="text-sm text-foreground-muted">{subtitle}</AppText>}
        </View>
        <ChartModeToggle mode={mode} onChange={setMode} />
      </View>
      {mode === "table" ? (
        <ChartTable block={block} />
      ) : (
        <>
          <ChartDrawing block={block} selected={selected} onSelect={setSelected} />
          {selected !== null && <Readout block={block} category={selected} />}
          <Legend series={block.series} />
        </>
      )}
      {block.note !== null && <AppText className="text-sm text-foreground-muted">{block.note}</AppText>}
    </RichCard>
  )
}
