import { use } from "react"
import { View } from "react-native"
import { CaseStewardContext, type CaseStewardProps } from "../../../frame/caseSteward"
import { usePageWidth } from "../../../frame/pageWidth"
import { glassTabBarGeometry } from "../../../frame/shellLayout"
import { useSafeAreaInsets } from "../../../platform/screen/safeArea"

/** Floats where the main tabs have their steward's button. */
export function CaseStewardButton(props: CaseStewardProps) {
  const drawSteward = use(CaseStewardContext)
  const width = usePageWidth()
  const insets = useSafeAreaInsets()
  const { bottom, right } = glassTabBarGeometry(width, insets.bottom, insets)
  return (
    <View pointerEvents="box-none" style={{ position: "absolute", right, bottom }}>
      {drawSteward(props)}
    </View>
  )
}
