import { View } from "react-native"
import { SettingsPage } from "../SettingsPage"
import { TextAppearanceSection } from "./TextAppearanceSection"
import { ThemeAppearanceSection } from "./ThemeAppearanceSection"

export default function SettingsAppearanceRouteScreen() {
  return (
    <SettingsPage title="外观">
      <View className="gap-6">
        <ThemeAppearanceSection />
        <TextAppearanceSection />
      </View>
    </SettingsPage>
  )
}
