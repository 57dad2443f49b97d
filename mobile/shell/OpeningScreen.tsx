import { View } from "react-native"
import { useGoBack } from "../theme/navigation/useGoBack"
import { AndroidScreenHeader } from "../theme/views/ScreenHeader"

/** Leads back while the code of a screen that draws its own header is still on its way. */
export const OpeningScreen = () => (
  <View className="flex-1 bg-screen">
    <AndroidScreenHeader title="" onBack={useGoBack()} />
  </View>
)
