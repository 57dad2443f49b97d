import { type ReactNode, useRef, useState } from "react"
import { ScrollView, View } from "react-native"
import { useUniwindTheme } from "../../theme/appearance/appearance"
import { themeColorWithAlpha } from "../../theme/colours/nativeColor"
import { type EdgeFades, edgeFades, type RowMeasures } from "./edgeFades"

const FADE_WIDTH = 18

interface ComposerToolbarScrollerProps {
  readonly children: ReactNode
  /** Where its items stand while there is room left. */
  readonly align?: "start" | "end"
  /** The surface on which the row lies. Its colour is the one that the items fade into. */
  readonly surface?: "card" | "sheet"
}

/** A row for more controls than find room: it scrolls, and fades out on the side where there are more. */
export function ComposerToolbarScroller({
  align = "start",
  children,
  surface = "card"
}: ComposerToolbarScrollerProps) {
  const theme = useUniwindTheme()
  const measures = useRef<RowMeasures>({ contentWidth: 0, offsetX: 0, viewportWidth: 0 })
  const [fades, setFades] = useState<EdgeFades>({ left: false, right: false })
  const measure = (change: Partial<RowMeasures>) => {
    measures.current = { ...measures.current, ...change }
    const next = edgeFades(measures.current)
    // Scrolling is measured many times a second, but a fade seldom comes or goes.
    setFades((now) => (now.left === next.left && now.right === next.right ? now : next))
  }
  const colour = theme[surface === "card" ? "--color-card" : "--color-sheet"]
  const fade = (side: "left" | "right") =>
    fades[side] && (
      <View
        pointerEvents="none"
        className="absolute inset-y-0"
        style={{
          [side]: 0,
          width: FADE_WIDTH,
          backgroundImage: `linear-gradient(to ${side}, ${themeColorWithAlpha(colour, 0)}, ${colour})`
        }}
      />
    )
  return (
    <View className="min-w-0 flex-1">
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        keyboardShouldPersistTaps="always"
        scrollEventThrottle={16}
        onLayout={({ nativeEvent }) => measure({ viewportWidth: nativeEvent.layout.width })}
        onContentSizeChange={(contentWidth) => measure({ contentWidth })}
        onScroll={({ nativeEvent }) => measure({ offsetX: nativeEvent.contentOffset.x })}
        contentContainerClassName={align === "end" ? "grow justify-end gap-2 pr-px" : "gap-2 pr-px"}
      >
        {children}
      </ScrollView>
      {fade("left")}
      {fade("right")}
    </View>
  )
}
