import { ActivityIndicator, View } from "react-native"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { AppText } from "../text/AppText"
import { BrandMark } from "./BrandMark"

/** Fills the whole screen while something is loaded that everything needs. */
export function LoadingScreen({
  message,
  messagePlacement = "below-spinner"
}: {
  readonly message: string
  readonly messagePlacement?: "above-spinner" | "below-spinner" | undefined
}) {
  const { top } = useSafeAreaInsets()
  const text = <AppText className="text-center font-orvel-bold text-lg">{message}</AppText>
  return (
    <View className="flex-1 bg-screen" style={{ paddingTop: top }}>
      <View className="flex-1 items-center justify-center gap-5 px-6">
        <BrandMark compact />
        {messagePlacement === "above-spinner" && text}
        <ActivityIndicator size="large" accessibilityLabel={message} colorClassName="accent-icon-muted" />
        {messagePlacement === "below-spinner" && text}
      </View>
    </View>
  )
}
