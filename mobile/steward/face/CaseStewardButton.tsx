import { View } from "react-native"
import { usePageWidth } from "../../frame/pageWidth"
import { glassTabBarGeometry } from "../../frame/shellLayout"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { CaseStewardCircle, type CaseStewardProps } from "./CaseStewardCircle"

/** Floats where the main tabs have their steward's button. */
export function CaseStewardButton(props: CaseStewardProps) {
  const width = usePageWidth()
  const insets = useSafeAreaInsets()
  const { bottom, right } = glassTabBarGeometry(width, insets.bottom, insets)
  return (
    <View pointerEvents="box-none" style={{ position: "absolute", right, bottom }}>
      <CaseStewardCircle {...props} />
    </View>
  )
}
