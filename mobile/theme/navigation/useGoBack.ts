import { StackActions, useNavigation } from "@react-navigation/native"
import type { MainTabKey } from "./feature"

/** The way back; from a screen that a link opened, to the first screen, and there to the tab that it belongs to. */
export const useGoBack = (tab?: MainTabKey) => {
  const navigation = useNavigation()
  return () =>
    navigation.canGoBack()
      ? navigation.goBack()
      : navigation.dispatch(StackActions.replace("MainTabs", tab && { tab }))
}
