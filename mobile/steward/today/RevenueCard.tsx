import { View } from "react-native"
import type { RevenueTile } from "../../revenue/revenueTiles"
import { useRevenueSummary } from "../../revenue/useRevenueSummary"
import { StewardText } from "../look/StewardText"
import { PageCard } from "../pages/PageCard"

const ALIGNED = { paid: "items-start", pending: "items-center", overdue: "items-end" } as const

function Tile({ tile }: { readonly tile: RevenueTile }) {
  const { amount, danger, label } = tile
  return (
    <View className={`gap-0.5 ${ALIGNED[tile.key]}`}>
      <StewardText size={12.5} color="fgMuted">
        {label}
      </StewardText>
      <StewardText size={19} weight="semibold" color={danger ? "danger" : "fgPrimary"} tabular>
        {amount === null ? "—" : `${amount.value}${amount.unit ?? ""}`}
      </StewardText>
    </View>
  )
}

/** This month's fees. */
export function RevenueCard({ isSeen }: { readonly isSeen: boolean }) {
  const { note, tiles } = useRevenueSummary(isSeen)
  return (
    <PageCard icon="yensign.circle" title="本月账务回款">
      <View className="flex-row flex-wrap justify-between gap-x-3 gap-y-2 pt-2 pb-2">
        {tiles.map((tile) => (
          <Tile key={tile.key} tile={tile} />
        ))}
      </View>
      {note !== null && (
        <StewardText size={12.5} color="fgMuted" style={{ paddingBottom: 8 }}>
          {note}
        </StewardText>
      )}
    </PageCard>
  )
}
