import type { ReactNode } from "react"
import { View } from "react-native"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { type StewardColor, useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { ROW_LINE } from "../../theme/views/rows/RowGroup"
import { StewardCardSurface } from "../cards/parts/StewardCardSurface"
import { StewardText } from "../look/StewardText"
import { withWholeNumbers } from "../rules/wholeNumbers"

export function Dot({ color, size = 7 }: { readonly color: string; readonly size?: number }) {
  return (
    <View
      style={{ width: size, height: size, borderRadius: size / 2, backgroundColor: color, flexShrink: 0 }}
    />
  )
}

/** The least width of the title, in letters: as much as the shortest titles need. */
const LEAST_TITLE_WIDTH = 4.5

interface PageCardProps {
  readonly variant?: "card" | "glass"
  readonly icon?: SymbolName
  readonly iconColor?: StewardColor
  /** Shown in place of the icon. */
  readonly mark?: ReactNode
  readonly title: string
  readonly right?: string | null
  readonly children?: ReactNode
}

/** A card with a title, for one topic of a page. */
export function PageCard(props: PageCardProps) {
  const { children, icon, iconColor = "signal", mark, right = null, title, variant = "glass" } = props
  const palette = useStewardPalette()
  const { letterSize } = useAppearancePreferences()
  return (
    <StewardCardSurface
      variant={variant}
      radius={VESKORA_RADIUS.group}
      contentStyle={{ paddingHorizontal: 16, paddingTop: 13, paddingBottom: 7 }}
    >
      {/* What stands across from the title gets a line of its own where it would leave the title none. */}
      <View className="min-h-6 flex-row flex-wrap content-center items-center gap-x-2">
        {mark}
        {icon && <SymbolView name={icon} size={16} tintColor={palette[iconColor]} />}
        <StewardText
          accessibilityRole="header"
          size={13.5}
          weight="semibold"
          color="fgSecondary"
          numberOfLines={2}
          style={{ flex: 1, minWidth: letterSize * LEAST_TITLE_WIDTH }}
        >
          {title}
        </StewardText>
        {right !== null && (
          <StewardText size={12.5} color="fgMuted" tabular style={{ flexShrink: 1, marginLeft: "auto" }}>
            {right}
          </StewardText>
        )}
      </View>
      {children}
    </StewardCardSurface>
  )
}

/** A line of a card. `Rows` of the kit hides the line above the first. */
export function PageRow({ children }: { readonly children: ReactNode }) {
  return (
    <View className={`min-h-12 flex-row flex-wrap content-center items-center gap-x-3 py-2 ${ROW_LINE}`}>
      {children}
    </View>
  )
}

interface RowTextProps {
  readonly title: string
  readonly subtitle?: string | null
  readonly subtitleLines?: number
}

export function RowText({ subtitle = null, subtitleLines = 1, title }: RowTextProps) {
  return (
    <View className="min-w-0 flex-1 gap-0.5">
      <StewardText size={15} weight="medium">
        {title}
      </StewardText>
      {subtitle !== null && (
        <StewardText size={12.5} color="fgMuted" tabular numberOfLines={subtitleLines}>
          {withWholeNumbers(subtitle)}
        </StewardText>
      )}
    </View>
  )
}

/** Says that a card has nothing to show. */
export function PageNote({ children }: { readonly children: string }) {
  return (
    <StewardText size={13.5} color="fgMuted" style={{ paddingTop: 8, paddingBottom: 8 }}>
      {children}
    </StewardText>
  )
}
