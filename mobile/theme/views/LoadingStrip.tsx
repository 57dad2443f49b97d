import { View } from "react-native"

/** A thin line at the top, as wide as the share that has been loaded. */
export function LoadingStrip({ progress }: { readonly progress: number }) {
  return (
    <View pointerEvents="none" className="absolute inset-x-0 top-0 z-10 h-0.5">
      <View className="h-full bg-primary" style={{ width: `${progress * 100}%` }} />
    </View>
  )
}
