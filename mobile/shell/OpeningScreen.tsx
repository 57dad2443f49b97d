import { View } from "react-native"
import { OpeningConversation } from "../feed/OpeningConversation"
import type { ShownFirst } from "../theme/navigation/shownFirst"
import { useGoBack } from "../theme/navigation/useGoBack"
import { AndroidScreenHeader } from "../theme/views/ScreenHeader"

/** Stands in for a screen that draws its own header, while its code is loaded: the user can already go back. */
export function OpeningScreen({ shownFirst }: { readonly shownFirst?: ShownFirst | undefined }) {
  const goBack = useGoBack()
  if (shownFirst) return <OpeningConversation shownFirst={shownFirst} onBack={goBack} />
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader title="" onBack={goBack} />
    </View>
  )
}
