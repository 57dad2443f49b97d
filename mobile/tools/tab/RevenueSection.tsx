import { useState } from "react"
import { Pressable, View } from "react-native"
import type { RevenueTile } from "../../revenue/revenueTiles"
import { useRevenueSummary } from "../../revenue/useRevenueSummary"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { FittingText } from "../../theme/text/FittingText"
import { TabSection } from "./TabSection"

function Tile({ isShown, tile }: { readonly tile: RevenueTile; readonly isShown: boolean }) {
  const { amount, danger, label } = tile
  const isMasked = amount !== null && !isShown
  const unit = isMasked ? null : amount?.unit
  const value = isMasked ? "••••" : (amount?.value ?? "—")
  const spoken = amount === null ? "暂无数据" : isMasked ? "已遮住" : `${value}${unit ?? ""}`
  return (
    <View
      accessible
      accessibilityLabel={`${label}，${spoken}`}
      className="min-w-0 flex-1 gap-1 rounded-2xl border-continuous bg-subtle p-3"
    >
      <FittingText numberOfLines={1} minimumFontScale={0.5} className="text-xs text-foreground-muted">
        {label}
      </FittingText>
      <FittingText
        numberOfLines={1}
        minimumFontScale={0.4}
        className={joinClasses("text-xl font-semibold", danger && !isMasked && "text-danger-foreground")}
      >
        {value}
        {unit && <AppText className="text-xs text-foreground-muted"> {unit}</AppText>}
      </FittingText>
    </View>
  )
}

/** The lawyer's fees. They are hidden until a press, because clients and colleagues may see the screen. */
export function RevenueSection({ isSeen }: { readonly isSeen: boolean }) {
  const { note, isKnown, tiles } = useRevenueSummary(isSeen)
  const [isShown, setIsShown] = useState(false)
  const toggle = isKnown && (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={isShown ? "遮住金额" : "显示金额"}
      onPress={() => setIsShown(!isShown)}
      hitSlop={12}
      className="flex-row items-center gap-1.5 active:opacity-65"
    >
      <SymbolView name={isShown ? "eye" : "eye.slash"} size={16} tintColorClassName="accent-icon-muted" />
      <AppText className="text-sm text-foreground-muted">{isShown ? "遮住" : "显示金额"}</AppText>
    </Pressable>
  )
  return (
    <TabSection title="收入" action={toggle}>
      <View className="flex-row gap-2">
        {tiles.map((tile) => (
          <Tile key={tile.key} tile={tile} isShown={isShown} />
        ))}
      </View>
      {note !== null && <AppText className="pt-1 text-xs text-foreground-muted">{note}</AppText>}
    </TabSection>
  )
}
