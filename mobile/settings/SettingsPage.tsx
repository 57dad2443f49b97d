import type { ReactNode } from "react"
import { ScrollView, View } from "react-native"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { useGoBack } from "../theme/navigation/useGoBack"
import { AndroidScreenHeader, type ScreenHeaderProps } from "../theme/views/ScreenHeader"

/** A page of the settings: one column that scrolls under a header. */
export function SettingsPage({
  children,
  ...header
}: Pick<ScreenHeaderProps, "actions" | "title"> & { readonly children: ReactNode }) {
  const { bottom, left, right } = useSafeAreaInsets()
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader {...header} onBack={useGoBack()} />
      <ScrollView
        showsVerticalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{
          paddingLeft: left + 16,
          paddingRight: right + 16,
          paddingTop: 8,
          paddingBottom: Math.max(bottom, 18) + 18
        }}
      >
        <View className="w-full max-w-[640px] self-center">{children}</View>
      </ScrollView>
    </View>
  )
}
