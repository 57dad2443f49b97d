import { useWindowDimensions, View } from "react-native"
import { GLASS_TAB_BAR, glassTabBarGeometry, resolveShellLayout } from "../../frame/shellLayout"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { StewardButton } from "../../steward/face/StewardButton"
import { GlassSurface } from "../../theme/glass/GlassSurface"
import { type TabBarProps, TabItems } from "./TabItems"

/** From the foot up: how high each band of the screen's colour is, and how much of the page it hides. */
const bands = (bottom: number) => [
  { height: bottom + 18, opacity: 1 },
  { height: 20, opacity: 0.88 },
  { height: 20, opacity: 0.56 },
  { height: 18, opacity: 0.24 }
]

/** The main tabs as a bar over the foot of a phone's screen. The page fades out behind it. */
export function GlassTabBar({ onOpenSteward, onSelect, selected, stewardNews }: TabBarProps) {
  const { width } = useWindowDimensions()
  const insets = useSafeAreaInsets()
  if (resolveShellLayout(width, insets).mode === "side-strip") return null
  const { bottom, left, right } = glassTabBarGeometry(width, insets.bottom, insets)
  const { gap, height } = GLASS_TAB_BAR
  return (
    <View pointerEvents="box-none" className="absolute inset-x-0 bottom-0">
      <View pointerEvents="none" className="absolute inset-x-0 bottom-0 flex-col-reverse">
        {bands(bottom).map((band) => (
          <View key={band.opacity} className="bg-screen" style={band} />
        ))}
      </View>
      <View
        pointerEvents="box-none"
        className="flex-row items-center"
        style={{ marginLeft: left, marginRight: right, marginBottom: bottom, gap, height }}
      >
        <GlassSurface
          accessibilityRole="tablist"
          className="h-full flex-1 flex-row p-1"
          style={{ borderRadius: height / 2 }}
        >
          <TabItems
            selected={selected}
            onSelect={onSelect}
            iconSize={24}
            labelSize={10}
            height={height - 8}
            className="flex-1 rounded-[27px]"
          />
        </GlassSurface>
        <StewardButton size={height} testID="main-tab-steward" news={stewardNews} onPress={onOpenSteward} />
      </View>
    </View>
  )
}
