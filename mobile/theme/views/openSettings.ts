import type { NavigationProp, ParamListBase } from "@react-navigation/native"
import { Keyboard } from "react-native"

/** A screen of the settings sheet. */
export type SettingsScreen =
  | "Settings"
  | "SettingsEnvironments"
  | "SettingsEnvironmentNew"
  | "SettingsArchive"
  | "SettingsAppearance"
  | "SettingsClientStorage"

interface SettingsSheetParams {
  readonly screen: "SettingsContent"
  readonly params: { readonly screen: SettingsScreen; readonly params?: object }
}

/** Opens the settings over whatever is shown, at their first screen unless another is named. */
export const openSettings = (
  navigation: Pick<NavigationProp<ParamListBase>, "navigate">,
  route: SettingsSheetParams = { screen: "SettingsContent", params: { screen: "Settings" } }
): void => {
  Keyboard.dismiss()
  navigation.navigate("SettingsSheet", route)
}
