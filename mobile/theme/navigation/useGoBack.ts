import { StackActions, useNavigation } from "@react-navigation/native"
import { use } from "react"
import { goBackInBrowser } from "../../platform/screen/backButton"
import { BesideListContext } from "./besideList"
import type { MainTabKey } from "./feature"

/**
 * Goes back. If a link has opened the screen, there is nothing to go back to, and this opens the main screen at `tab`. Beside a
 * list, it closes what was chosen there.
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

/**
 * Goes back after something that took its time, but not if the user has left the screen meanwhile. Also for a row or a button that
 * chooses something.
 */
export const useGoBackWhenDone = (tab?: MainTabKey) => {
  const navigation = useNavigation()
  const isBesideList = use(BesideListContext) !== null
  const goBack = useGoBack(tab)
  return () => {
    if (!isBesideList && !navigation.isFocused()) return
    goBack()
  }
}
