import { StackActions, useNavigation } from "@react-navigation/native"
import type { ThreadCase } from "./threadCase"

/** The way back; where a link led here, to the conversation whose files these are. */
export const useFilesBack = ({ environmentId, threadId }: ThreadCase) => {
  const navigation = useNavigation()
  return () =>
    navigation.canGoBack()
      ? navigation.goBack()
      : navigation.dispatch(StackActions.replace("Thread", { environmentId, threadId }))
}
