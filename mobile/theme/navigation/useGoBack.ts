import { StackActions, useNavigation } from "@react-navigation/native"

/** The way back; from a screen that a link opened, to the first screen. */
export const useGoBack = () => {
  const navigation = useNavigation()
  return () =>
    navigation.canGoBack() ? navigation.goBack() : navigation.dispatch(StackActions.replace("MainTabs"))
}
