import { Pressable, View } from "react-native"
import Svg, { Circle, Defs, G, Line, RadialGradient, Rect, Stop } from "react-native-svg"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import type { FeaturedTool } from "../toolCatalogue"

/** Dark in both appearances, as ink is. */
const INK = "#16181d"

/** The largest text size that leaves room for the drawing in the corner. */
const LARGEST_BESIDE_PAGES = 18

const PAGES = [
  { turn: -14, opacity: 0.35 },
  { turn: -4, opacity: 0.6 },
  { turn: 7, opacity: 0.95 }
]

function StackedPagesGraphic() {
  return (
    <View className="pointer-events-none absolute right-0 bottom-0">
      <Svg width={84} height={76} viewBox="0 0 84 76">
        {PAGES.map(({ opacity, turn }) => (
          <G key={turn} opacity={opacity} transform={`rotate(${turn} 48 60)`}>
            <Rect x={28} y={18} width={42} height={56} rx={4} fill="#f4f5f8" />
            {[30, 38, 46].map((y) => (
              <Line key={y} x1={35} x2={y === 46 ? 52 : 63} y1={y} y2={y} stroke="#a9b2c3" strokeWidth={2} />
            ))}
          </G>
        ))}
      </Svg>
    </View>
  )
}

function Glow() {
  return (
    <View className="pointer-events-none absolute top-0 right-0">
      <Svg width={160} height={140}>
        <Defs>
          <RadialGradient id="ink-glow" cx="160" cy="0" r="140" gradientUnits="userSpaceOnUse">
            <Stop offset="0" stopColor="#4c7dff" stopOpacity={0.55} />
            <Stop offset="1" stopColor="#4c7dff" stopOpacity={0} />
          </RadialGradient>
        </Defs>
        <Circle cx={160} cy={0} r={140} fill="url(#ink-glow)" />
      </Svg>
    </View>
  )
}

/** One of the large tiles at the top. */
export function FeaturedToolTile({
  onPress,
  tool
}: {
  readonly tool: FeaturedTool
  readonly onPress: () => void
}) {
  const isInk = tool.cardStyle === "ink"
  const { letterSize } = useAppearancePreferences()
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${tool.title}，${tool.description}`}
      onPress={onPress}
      style={isInk && { backgroundColor: INK }}
      className={joinClasses(
        "min-h-[122px] flex-1 gap-1.5 overflow-hidden rounded-[20px] border border-border-subtle border-continuous p-4 active:opacity-75",
        !isInk && "bg-subtle"
      )}
    >
      {isInk && (
        <>
          <Glow />
          {letterSize <= LARGEST_BESIDE_PAGES && <StackedPagesGraphic />}
        </>
      )}
      <AppText className={joinClasses("text-lg font-bold", isInk && "text-white")}>{tool.title}</AppText>
      <AppText className={joinClasses("text-xs", isInk ? "text-white/75" : "text-foreground-muted")}>
        {tool.subtitleLines.join("\n")}
      </AppText>
      {/* Below the text, which takes more lines on a narrow phone. */}
      {!isInk && (
        <View className="pointer-events-none -mt-0.5 -mr-1.5 -mb-1.5 grow items-end justify-end opacity-25">
          <SymbolView name={tool.symbol} size={28} tintColorClassName="accent-icon" />
        </View>
      )}
    </Pressable>
  )
}
