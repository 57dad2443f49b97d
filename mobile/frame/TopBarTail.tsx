import { View } from "react-native"
import Animated from "react-native-reanimated"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { TOP_BAR, topBarSolidHeight } from "../theme/topBar"

const OPACITIES = [0.92, 0.78, 0.58, 0.36, 0.16, 0]

/** The strip below the top bar's edge, in which a page that has moved fades out. */
export function TopBarTail({ isScrolled }: { readonly isScrolled: boolean }) {
  const top = topBarSolidHeight(useSafeAreaInsets().top)
  return (
    <Animated.View
      pointerEvents="none"
      style={{
        position: "absolute",
        left: 0,
        right: 0,
        top,
        opacity: isScrolled ? 1 : 0,
        transitionProperty: "opacity",
        transitionDuration: 120
      }}
    >
      {OPACITIES.map((opacity) => (
        <View
          key={opacity}
          className="bg-screen"
          // Half a point over the next band, so that no line shows between them.
          style={{ height: TOP_BAR.scrimExtra / OPACITIES.length + 0.5, marginTop: -0.5, opacity }}
        />
      ))}
    </Animated.View>
  )
}
