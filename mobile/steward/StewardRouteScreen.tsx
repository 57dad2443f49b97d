import { View } from "react-native"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { useGoBack } from "../theme/navigation/useGoBack"
import { useRouteText } from "../theme/navigation/useRouteText"
import { ComingPage } from "../theme/views/ComingPage"
import { StewardSky } from "./look/StewardSky"
import { StewardShowcaseView } from "./showcase/StewardShowcaseView"

const isOn = (value: string | null) => value === "1" || value === "true"

export default function StewardRouteScreen() {
  const { bottom, top } = useSafeAreaInsets()
  const goBack = useGoBack()
  const showsSamples = isOn(useRouteText("Steward")("showcase"))
  if (!showsSamples) {
    return (
      <View className="flex-1 justify-center bg-screen">
        <ComingPage action={{ label: "返回", onPress: goBack }} />
      </View>
    )
  }
  return (
    <View className="flex-1">
      <StewardSky />
      <StewardShowcaseView topPadding={top + 12} bottomInset={bottom} onClose={goBack} />
    </View>
  )
}
