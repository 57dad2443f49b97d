import { useNavigation, useRoute } from "@react-navigation/native"
import { useLayoutEffect } from "react"
import { openConversationFromHome } from "../../frame/navigation/openConversationFromHome"
import { useIsSeen } from "../../theme/navigation/useIsSeen"

/**
 * The navigation of each page for new conversations that is seen, by the key of its screen. When a foldable closes or opens, a new
 * page takes the place of the old one. It then opens the conversation that was begun on the old one just before.
 */
const seenPages = new Map<string, Parameters<typeof openConversationFromHome>[0]>()

/** Opens the conversation that was begun on this page: over it with `push`, else in its place. */
export const useOpenBegun = (push: boolean) => {
  const navigation = useNavigation()
  const isSeen = useIsSeen()
  const { key } = useRoute()
  useLayoutEffect(() => {
    if (!isSeen) return
    seenPages.set(key, navigation)
    return () => void seenPages.delete(key)
  }, [isSeen, key, navigation])
  return (name: "QuickChat" | "Thread" | "NewTaskSheet", params: object): void => {
    const page = seenPages.get(key)
    // If the user has opened another screen, tab or conversation meanwhile, she stays there.
    if (page !== undefined) openConversationFromHome(page, { name, params, push })
  }
}
