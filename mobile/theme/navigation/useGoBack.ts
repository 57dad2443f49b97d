import { StackActions, useNavigation } from "@react-navigation/native"
import { use } from "react"
import { goBackInBrowser } from "../../platform/screen/backButton"
import { BesideListContext } from "./besideList"
import type { MainTabKey } from "./feature"

/**
 * The way back; from a screen that a link opened, to the first screen, and there to the tab that it belongs to. Beside a
 * list, to what stood there before.
 */
export const useGoBack = (tab?: MainTabKey) => {
  const navigation = useNavigation()
  const besideList = use(BesideListContext)
  return () => {
    if (besideList !== null) besideList.leave()
    else if (navigation.canGoBack()) navigation.goBack()
    else if (!goBackInBrowser()) navigation.dispatch(StackActions.replace("MainTabs", tab && { tab }))
  }
}

/** For when something is done that took its time: who has left the screen meanwhile stays where she is. */
export const useGoBackWhenDone = (tab?: MainTabKey) => {
  const navigation = useNavigation()
  const isBesideList = use(BesideListContext) !== null
  const goBack = useGoBack(tab)
  return () => {
    if (isBesideList || navigation.isFocused()) goBack()
  }
}
