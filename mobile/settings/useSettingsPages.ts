import { useNavigation } from "@react-navigation/native"
import { openSettings, type SettingsScreen } from "../theme/views/openSettings"

/** Opens another page of the settings over this one. */
export const useSettingsPages = () => {
  const navigation = useNavigation()
  return (screen: SettingsScreen, params?: object) =>
    openSettings(navigation, {
      screen: "SettingsContent",
      params: { screen, ...(params && { params }) }
    })
}
